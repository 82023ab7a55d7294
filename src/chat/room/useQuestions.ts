/*
 * Turns the questions of a consultation into a form whose answers are drafted per room, and sends
 * them back as text. Questions enter through `ask`, which opens the form and replaces the drafted
 * answers only if something has changed. `choose` then edits the shared list, and
 * `confirmSendQuestion` checks it before `reply` maps it to the request. The list has to pass that
 * check first, because `reply` itself looks for no missing answers.
 */
import { ref, type ShallowRef } from 'vue'
import { $firebaseLogEvent } from '@/base/analytics'
import {
  platformConsultationChatRoomReplyPlatformConsultationQuestion,
  type RoomQuestion,
} from '@/backend/endpoints/serviceChat'
import { listOf } from '@/base/data'
import { useAppStore } from '@/backend/store/appStore'
import { isIncomplete, selectCheckbox } from '@/homeservice/options/optionRules'
import { t as optionTexts } from '@/homeservice/options/texts'
import { categoryKind, questionsAsSelection, type Category, type Choice } from '@/homeservice/parts/selection'
import { $disconnectionShowToast, $showToast } from '@/shell/dialogs/dialogs'
import { keepDraft } from '@/shell/forms/keepDraft'
import { useAction } from '@/shell/page/useAction'
import { showToptip } from '@/ui/topTip'
import { t } from './texts'
import type { ConsultationInfo } from './useConsultation'

const toCategories = (questions: RoomQuestion[]) =>
  questionsAsSelection(
    questions.map((question) => ({
      CategoryId: question.CategoryRecordId,
      CategoryName: question.CategoryRecordName,
      CategoryDescription: question.CategoryRecordDescription,
      Tips: question.CategoryRecordTips,
      OptionId: question.OptionId,
      IsRequired: question.IsRequired,
      LowestLimit: question.LowestLimit,
      MaxLimit: question.MaxLimit,
      QuestionInfoList: listOf(question.ItemList).map((item) => ({
        CategoryId: question.CategoryRecordId,
        QuestionId: item.ItemId,
        QuestionName: item.ItemName,
        QuestionDescription: item.ItemDescription,
        Images: [],
      })),
    })),
  )

/**
 * A note gives its text as a single answer, the other kinds the names of the checked options, not
 * their ids. With A and C checked out of A, B and C, the result is ['A', 'C']; an empty note gives
 * [].
 */
function answersOf({ category_option, option, optionNote }: Category) {
  if (category_option === categoryKind.note) return optionNote ? [optionNote] : []
  return option.filter(({ isCheck }) => isCheck).map(({ option_name }) => option_name)
}

/** The questions that a platform consultation starts with. */
export function useQuestions(roomId: string, consultationInfo: Readonly<ShallowRef<ConsultationInfo | null>>) {
  // `asked` is kept beside the answers, so that a restored draft can still be compared with the
  // questions it belongs to.
  const { state: draft } = keepDraft(`questions/${roomId}`, () => ({ asked: '', questionList: ref<Category[]>([]) }))
  const { questionList } = draft
  const isOpen = ref(false)

  function ask(questions: RoomQuestion[]) {
    // The order's id is part of the comparison: the same questions in another order start with new
    // answers.
    const asked = JSON.stringify([consultationInfo.value?.order_id, questions])
    // Asking the same again must not rebuild the list, which would wipe what the user has already
    // filled in.
    if (draft.asked !== asked) questionList.value = toCategories(questions)
    draft.asked = asked
    isOpen.value = questions.length > 0
  }

  // Clears the mark of a missing answer first, even if the choice is then refused for exceeding
  // the maximum.
  function choose(question: Category, choice: Choice) {
    question.error = false
    if (!selectCheckbox(question, choice)) showToptip(optionTexts('ServiceOption.ExceedMaximum'))
  }

  const { run: reply, busy } = useAction(
    async () => {
      // Questions without an answer are left out of the request. Only optional ones should get
      // this far, since `confirmSendQuestion` stops at incomplete ones.
      const AnswerList = questionList.value
        .map((question) => ({
          CategoryRecordId: question.category_id,
          CategoryRecordName: question.category_name,
          Answer: answersOf(question),
        }))
        .filter(({ Answer }) => Answer.length)
      const PlatformConsultationId = consultationInfo.value?.order_id ?? 0
      await platformConsultationChatRoomReplyPlatformConsultationQuestion({ PlatformConsultationId, AnswerList })
      // Reached only if the request succeeds; after a failure the form stays open with its
      // answers.
      isOpen.value = false
    },
    { spinner: true, errors: { default: () => $showToast(t('ChatDetail.PlatformConsultationReplyQuestionFail')) } },
  )

  /** Sends the answers, or marks what is missing and returns the id of its first question. */
  function confirmSendQuestion() {
    if (!useAppStore().onLineType) return $disconnectionShowToast()
    const incomplete = questionList.value.filter(isIncomplete)
    // Marks all incomplete questions at once, though only the first one's id is returned.
    for (const question of incomplete) question.error = true
    if (!incomplete[0]) return void reply()
    showToptip(optionTexts('ServiceOption.RequiredItemEmpty'))
    return incomplete[0].category_id
  }

  function close() {
    const { service_title = '', service_id = '' } = consultationInfo.value ?? {}
    void $firebaseLogEvent('平台諮詢', `button_關閉_${service_title}_${service_id}`)
    isOpen.value = false
  }

  return { questionList, isOpen, busy, ask, choose, confirmSendQuestion, close }
}
