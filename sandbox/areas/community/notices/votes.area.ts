/*
 * Serves the online votes of a community: lists, details, results, ballots, reminders and
 * comments. A request first goes through ownVote, which finds the vote and checks that the phone's
 * household may take part, except for the lists, the plain details and the reminder settings,
 * which need less. Votes live in the world's list, and handlers change them in place, so a ballot
 * cast by castBallot shows at once in the tallies of recordOf, the flags of list and the badge
 * count. The actions at the end play the management office, adding a vote or pushing a notice.
 */
import type { VotingRecordRequest } from '../../../../src/backend/endpoints/votes.ts'
import type { Area } from '../../../area.ts'
import { Refusal, type Fields, type Request, type Route } from '../../../endpoint.ts'
import { badgeCountersIn } from '../../../world/badges.ts'
import { communitiesOf, householdsOf } from '../../../world/devices.ts'
import { dateText, findPerson, type World } from '../../../world/world.ts'
import { findHousehold, notifyHousehold, ownHouseholds } from '../office.ts'
import { createVote, optionId, questionId, voteFiles, votesIn, type Vote } from './sampleVotes.ts'

/**
 * Key under which seed registers this tool's badge counter.
 */
const toolId = 10
/**
 * Fixed number reported as TotalCount by result. It is not derived from the households in the
 * world.
 */
const householdCount = 187

const timeText = (time: number) => dateText(time).replaceAll('-', '/')
/**
 * A vote without a community counts as held in whichever community is asked about, which is how
 * official votes reach every phone.
 */
const isHeldIn = (vote: Vote, community: string) => (vote.community ?? community) === community
/**
 * Both conditions matter: a vote can be closed before its due time, and one past its due time
 * takes no more ballots even if isClosed was never set. The list routes look at isClosed alone.
 */
const isOpen = (vote: Vote) => !vote.isClosed && vote.due > Date.now()

function findVote(world: World, id: number) {
  const vote = votesIn(world).find((vote) => vote.id === id)
  if (!vote) throw new Refusal(404000, '找不到這項投票')
  return vote
}

/** Whose ballot it is: that of the household, or that of the person, whichever household votes. */
const voterOf = ({ device }: Request, vote: Vote, household: number) =>
  vote.voters === 1 ? (device.member ?? device.code) : household

/** The vote and the household that a request names. The household must be the phone's own, and take part. */
function ownVote({ world, device, number }: Request, voteField: string, householdField: string) {
  const vote = findVote(world, number(voteField))
  // Searching only the phone's own households means that an id belonging to someone else ends in
  // the same refusal as an unknown id.
  const household = householdsOf(world, device).find(({ id }) => id === number(householdField))
  if (!household || !isHeldIn(vote, household.community) || vote.excludesSampleHouseholds)
    throw new Refusal(403001, '這個戶別沒有投票權')
  return { vote, household: household.id }
}

/**
 * Refuses when no vote matches at all, but a page beyond the last match is an empty list. The
 * defaults return everything, as slice(0, Infinity) does. ownHouseholds refuses first if the phone
 * has no household in ComId, so own has at least one entry when the rows are built.
 */
function list(request: Request, belongs: (vote: Vote) => boolean, start = 0, count = Infinity) {
  const { world, text } = request
  const own = ownHouseholds(request).map((id) => findHousehold(world, id))
  const votes = votesIn(world).filter((vote) => isHeldIn(vote, text('ComId')) && belongs(vote))
  if (!votes.length) throw new Refusal(400000, '查無資料')
  return {
    Votes: votes.slice(start, start + count).map((vote) => ({
      VotingID: vote.id,
      Title: vote.title,
      Content: vote.content,
      Important: !!vote.isImportant,
      DueDate: timeText(vote.due),
      CommunityName: vote.community ? own[0]?.community.name : 'Dovrin',
      VoteInfo: (vote.excludesSampleHouseholds ? [] : own).map(({ household: { id, note } }) => ({
        TabletID: id,
        TabletName: note,
        IsVote: vote.ballots.has(voterOf(request, vote, id)),
      })),
    })),
  }
}

/** With a household, the options carry their counts and that household's choices. */
function recordOf(request: Request, vote: Vote, household?: number) {
  const { world, device, fileUrl } = request
  // Looked up by voter, not by household: where persons vote, the same ballot appears for
  // whichever of the phone's households is asked about.
  const ballot = household && vote.ballots.get(voterOf(request, vote, household))
  // Reading a vote marks it as read for all of the phone's households, even when no household was
  // named. With unreadBy [801, 1203] and a phone that owns 1203, [801] remains and the badge drops
  // accordingly.
  vote.unreadBy = vote.unreadBy.filter((id) => !householdsOf(world, device).some((own) => own.id === id))
  // Adds the ballots in the world to the option's preset votes: 12 preset votes and two ballots
  // containing the option give 14. An empty note still means that the option was chosen, so Vote
  // tests for undefined rather than for an empty text.
  const tally = (id: number, votes: number) => {
    const note = ballot ? ballot.choices.get(id) : undefined
    const Count = votes + [...vote.ballots.values()].filter(({ choices }) => choices.has(id)).length
    return { Count, Vote: note !== undefined, NoteContent: note ?? '' }
  }
  return {
    VotingID: vote.id,
    Title: vote.title,
    Content: vote.content,
    Important: !!vote.isImportant,
    DueDate: timeText(vote.due),
    Type: vote.voters,
    Comments: Number(!!vote.comments),
    File: JSON.stringify(vote.files),
    URL: fileUrl('/votes/'),
    View: JSON.stringify(vote.view),
    QuestionList: vote.questions.map(({ topic, description = '', isMultiple, options }, question) => ({
      QuestionID: questionId(vote.id, question),
      Topic: topic,
      Description: description,
      Type: Number(!!isMultiple),
      CandidateList: options.map(({ text, picture = '', note = '', votes }, option) => {
        const id = optionId(vote.id, question, option)
        // Without a household the spread adds nothing, so the plain details carry no counts.
        return { CandidateID: id, Content: text, File: picture, Note: note, ...(household && tally(id, votes)) }
      }),
    })),
  }
}

/**
 * Extends the record with turnout. VoteCount adds the ballots to the preset turnout, so a turnout
 * of 120 and two ballots give 122 out of 187. A vote that hides its result is refused before
 * recordOf runs, and therefore stays unread.
 */
function result(request: Request) {
  const { vote, household } = ownVote(request, 'vid', 'tabletID')
  if (vote.hidesResult) throw new Refusal(403000, '功能優化中')
  return {
    ...recordOf(request, vote, household),
    VoteCount: vote.turnout + vote.ballots.size,
    TotalCount: householdCount,
    VoteName: vote.ballots.get(voterOf(request, vote, household))?.name ?? '',
    Revote: Number(!!vote.allowsRevote),
    IsCheck: Number(isOpen(vote)),
  }
}

/**
 * Checks everything before storing anything: the deadline, an earlier ballot, the personal fields
 * and then each question. A refusal at any point leaves the vote and an earlier ballot as they
 * were.
 */
function castBallot(request: Request) {
  const { world, device, text, value } = request
  const { vote, household } = ownVote(request, 'Detail.VotingID', 'TabletID')
  if (!isOpen(vote)) throw new Refusal(400000, '投票已截止')
  const voter = voterOf(request, vote, household)
  if (vote.ballots.has(voter) && !vote.allowsRevote) throw new Refusal(409000, '已經投過票')
  // The vote's view names the personal fields it requires. If it includes Phone, an empty Phone is
  // refused; fields it doesn't name may be left out.
  for (const field of ['Name', 'Phone', 'Email'])
    if (vote.view.includes(field) && !text(field)) throw new Refusal(400000, `記名投票需要 ${field}`)

  // The cast only informs the compiler. Ids go through Number below, so numeric strings work as
  // well as numbers.
  const answers = value('Detail.QuestionList') as VotingRecordRequest['Detail']['QuestionList']
  const choices = new Map<number, string>()
  for (const [question, { isMultiple, options }] of vote.questions.entries()) {
    // Gathers the candidates of all answers to this question, so splitting one question over
    // several entries doesn't get round the limit of one choice. Answers to questions that the
    // vote doesn't have are ignored.
    const chosen = answers
      .filter(({ QuestionID }) => Number(QuestionID) === questionId(vote.id, question))
      .flatMap(({ CandidateList }) => CandidateList)
    // Every question needs a choice, and a question that isn't multiple takes exactly one.
    if (!chosen.length || (chosen.length > 1 && !isMultiple)) throw new Refusal(400000, '選項數量不正確')
    for (const { CandidateID, Note } of chosen) {
      // Turns the id back into an index by subtracting the id of the question's first option, so
      // option ids must be consecutive within a question. An id two above the first gives
      // options[2]; one outside the question gives undefined and is refused.
      const option = options[Number(CandidateID) - optionId(vote.id, question, 0)]
      // An option that has a note of its own demands one from the voter too.
      if (!option || (option.note && !Note)) throw new Refusal(400000, '選項或備註不正確')
      choices.set(Number(CandidateID), Note)
    }
  }
  // Setting the same key replaces the earlier ballot, so voting again doesn't raise the turnout.
  // Without a given name, that of the phone's member is used, if there is one.
  vote.ballots.set(voter, { name: text('Name') || (findPerson(world, device.member)?.name ?? ''), choices })
}

/**
 * Mutes the vote for this phone only, not for its household. A repeated call adds no second entry
 * and answers 'already'.
 */
function stopReminders({ world, device, number }: Request) {
  const { mutedOn } = findVote(world, number('votingId'))
  if (mutedOn.includes(device.code)) return 'already'
  mutedOn.push(device.code)
  return 'success'
}

/**
 * Makes the same household check as the result. A vote without a comment board gives an empty list
 * here, whereas openBoard refuses it.
 */
const commentsOf = (request: Request) => ownVote(request, 'vid', 'tabletID').vote.comments ?? []

function listComments(request: Request) {
  const { world, device, text, number } = request
  if (text('deviceCode') !== device.code) throw new Refusal(403000, 'The deviceCode is not that of the token')
  // Pages count from zero: page 2 with 20 rows starts at index 40 and ends before 60.
  const start = number('pp.page') * number('pp.row')
  return commentsOf(request)
    .slice(start, start + number('pp.row'))
    .map(({ id, time, household, name, text, member }) => ({
      CommentsID: id,
      Date: timeText(time),
      TabletName: findHousehold(world, household).household.note,
      Name: name,
      Content: text,
      Owner: member === device.member,
    }))
}

/**
 * Hands out the vote's own comments array, not a copy, so that the comment routes can push to it
 * and splice it directly.
 */
function openBoard(request: Request) {
  const { vote, household } = ownVote(request, 'VotingID', 'TabletID')
  if (!vote.comments) throw new Refusal(403000, '這項投票不開放留言')
  return { comments: vote.comments, household }
}

/**
 * Ownership goes by member, not by household, so people who live together can't change each
 * other's comments. An unknown CommentID ends in the same refusal.
 */
function ownComment(request: Request) {
  const { comments } = openBoard(request)
  const comment = comments.find(({ id }) => id === request.number('CommentID'))
  if (comment?.member !== request.member.id) throw new Refusal(403000, '只能修改自己的留言')
  return { comments, comment }
}

const scheme = 'CommunityUser'
const get = (path: string, query: Fields, answer: Route['answer']): Route => ({
  method: 'GET',
  path,
  scheme,
  query,
  answer,
})

const pagedList = (name: string, belongs: (vote: Vote) => boolean) =>
  get(`/v4/Voting/Community/${name}V2`, { ComId: 'text', Offset: 'number', MaxCount: 'number' }, (request) =>
    list(request, belongs, request.number('Offset'), request.number('MaxCount')),
  )

/**
 * Every comment route needs VotingID and TabletID, because openBoard reads them; body adds what
 * the single route needs.
 */
const commentRoute = (method: Route['method'], verb: string, body: Fields, answer: Route['answer']): Route => ({
  method,
  path: `/Voting/${verb}VotingComment`,
  scheme: 'CommunityUserToken',
  body: { VotingID: 'id', TabletID: 'id', ...body },
  answer,
})

const ballotQuery = { vid: 'id', tabletID: 'id' } as const

export default {
  title: '線上投票',
  // The counter receives household ids and counts a vote once, however many of those households
  // have yet to read it.
  seed: (world) =>
    badgeCountersIn(world).set(
      toolId,
      (own) =>
        votesIn(world).filter(({ unreadBy, ballots }) => unreadBy.some((id) => own.includes(id) && !ballots.has(id)))
          .length,
    ),
  files: voteFiles,
  routes: {
    core: [
      get('/v4/Voting/Official/InProgressV2', { ComId: 'text' }, (request) =>
        list(request, (vote) => !vote.community && !vote.isClosed),
      ),
      pagedList('InProgress', (vote) => !!vote.community && !vote.isClosed),
      pagedList('IsOverdue', (vote) => !!vote.isClosed),
      get('/v4/Voting/VotingCommunities', { VotingId: 'id' }, ({ world, device, number }) => {
        const vote = findVote(world, number('VotingId'))
        // The set drops duplicates for phones with several households in one community. A vote
        // without a community then returns all of the phone's communities.
        const own = new Set(communitiesOf(world, device))
        return { ComIds: [...own].filter((id) => isHeldIn(vote, id)) }
      }),
      get('/v4/Voting/Detail', { vid: 'id' }, (request) =>
        recordOf(request, findVote(request.world, request.number('vid'))),
      ),
      get('/v4/Voting/Result', ballotQuery, result),
      get('/Voting/GetVotingDropNotify', { sn: 'id' }, ({ world, device, number }) =>
        Number(findVote(world, number('sn')).mutedOn.includes(device.code)),
      ),
      { method: 'POST', path: '/v3.33/Voting/{votingId}', scheme, body: 'number', bare: true, answer: stopReminders },
      {
        method: 'POST',
        path: '/Voting/InsertVotingRecord',
        scheme,
        body: {
          TabletID: 'id',
          Name: 'text?',
          Phone: 'text?',
          Email: 'text?',
          Expansion: 'text?',
          'Detail.VotingID': 'id',
          'Detail.QuestionList': 'list',
        },
        answer: castBallot,
      },
      get('/Voting/GetVotingCommentsCount', ballotQuery, (request) => commentsOf(request).length),
      get(
        '/Voting/GetVotingComments',
        { ...ballotQuery, deviceCode: 'text', 'pp.page': 'id', 'pp.row': 'id' },
        listComments,
      ),
      commentRoute('POST', 'Insert', { UserName: 'text', Message: 'text' }, (request) => {
        const { member, text } = request
        const { comments, household } = openBoard(request)
        // New comments go to the end, so the last one has the highest id. The first comment on an
        // empty board gets 1.
        const id = (comments.at(-1)?.id ?? 0) + 1
        comments.push({
          id,
          household,
          member: member.id,
          name: text('UserName'),
          text: text('Message'),
          time: Date.now(),
        })
      }),
      commentRoute('PUT', 'Update', { CommentID: 'id', Message: 'text' }, (request) => {
        // Only the text changes; the time and the name stay those of the first posting.
        ownComment(request).comment.text = request.text('Message')
      }),
      commentRoute('DELETE', 'Delete', { CommentID: 'id' }, (request) => {
        const { comments, comment } = ownComment(request)
        comments.splice(comments.indexOf(comment), 1)
      }),
    ],
  },
  actions: {
    publishVote: {
      title: '晴川苑管理室發起投票',
      inputs: { title: { label: '提案', initial: '大廳增設雨傘架' } },
      run({ world, pushes, text }) {
        // Derived from the length before the new vote is added: 12 votes give 412.
        const id = 400 + votesIn(world).length
        const title = text('title')
        const unreadBy = world.households.filter(({ community }) => community === '18030501').map(({ id }) => id)
        // Goes to the front, so list shows it first. All households of the community start as
        // unread, while the push below reaches only the phones of household 1203.
        votesIn(world).unshift(createVote({ id, title, content: `管委會提案：${title}。`, days: 7, unreadBy }))
        notifyHousehold({ world, pushes }, 1203, { message: `新的投票：${title}`, FeatureName: 'vote' })
        return '已發起投票，並推播給 B 棟 12 樓之 3。'
      },
    },
    remindOfOfficialVote: {
      title: '推播官方投票',
      run(state) {
        const push = { message: findVote(state.world, 901).title, FeatureName: 'vote', Details: { voteId: 901 } }
        notifyHousehold(state, 1203, push)
        return '已推播給 B 棟 12 樓之 3。'
      },
    },
  },
  samples: [
    { title: '線上投票', address: '/vote/voteList', as: 'yijun' },
    { title: '線上投票，沒有可投票的戶別（點「管理委員互選財務委員」）', address: '/vote/voteList/0', as: 'yijun' },
    { title: '線上投票，已截止', address: '/vote/voteList/1', as: 'yijun' },
    { title: '線上投票，只有官方投票', address: '/vote/voteList?comId=21090302', as: 'yijun', showsErrors: true },
    { title: '投票內容', address: '/vote/voteDetail/301/1203', as: 'yijun' },
    { title: '填寫選票', address: '/vote/voting/301/1203', as: 'yijun', prepare: 'handOverVote' },
    { title: '投票結果與留言', address: '/vote/voteResult/301/801', as: 'yijun' },
    { title: '投票結果，還沒有人投票', address: '/vote/voteResult/302/1203', as: 'yijun' },
    {
      title: '投票結果，功能優化中',
      address: '/vote/voteResult/900/1203',
      as: 'yijun',
      showsErrors: true,
      leavesPage: true,
    },
  ],
} satisfies Area
