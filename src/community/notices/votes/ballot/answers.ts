/*
 * Keeps the answers to a ballot while the member fills it in, and turns them into the request's
 * form. `emptyBallot` makes the working copy, `choose` changes it in place, `findGap` names the
 * first thing still missing, and `answersOf` picks out what to send.
 */
import { listOf } from '@/base/data'
import type { VoteCandidate, VoteQuestion } from '@/backend/endpoints/votes'

export interface BallotOption extends VoteCandidate {
  checked: boolean
  NoteContent: string
  /** The error message for a missing note. */
  warning: string
}

export interface BallotQuestion extends VoteQuestion<BallotOption> {
  /** The error message for a missing choice. */
  warning: string
}

export const emptyBallot = (questions: VoteQuestion[]): BallotQuestion[] =>
  listOf(questions).map((question) => ({
    ...question,
    warning: '',
    CandidateList: listOf(question.CandidateList).map((option) => ({
      ...option,
      checked: false,
      NoteContent: '',
      warning: '',
    })),
  }))

export const isSingleChoice = ({ Type }: VoteQuestion) => Type === 0

export function choose(question: BallotQuestion, option: BallotOption) {
  // In a single choice a second tap keeps the option chosen; otherwise it clears it.
  if (isSingleChoice(question)) for (const other of question.CandidateList) other.checked = other === option
  else option.checked = !option.checked
  question.warning = ''
}

const chosenIn = (question: BallotQuestion) => question.CandidateList.filter(({ checked }) => checked)

/** The first question without a choice, or chosen option without its note, and the question's number. */
export function findGap(questions: BallotQuestion[]) {
  for (const [index, question] of questions.entries()) {
    const chosen = chosenIn(question)
    // Either a question or an option, and both have a `warning` to fill. If the second question's
    // chosen option lacks its note, the result is that option with number 2. A complete ballot
    // gives undefined.
    const place = chosen.length ? chosen.find(({ Note, NoteContent }) => Note && !NoteContent) : question
    if (place) return { place, number: index + 1 }
  }
}

/**
 * A note typed for an option that was then cleared is left out.
 */
export const answersOf = (questions: BallotQuestion[]) =>
  questions.map((question) => ({
    QuestionID: question.QuestionID,
    CandidateList: chosenIn(question).map(({ CandidateID, NoteContent }) => ({ CandidateID, Note: NoteContent })),
  }))
