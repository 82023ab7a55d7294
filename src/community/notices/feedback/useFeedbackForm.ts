/*
 * Holds the form with which a member opens a feedback case in one community. The type, text and
 * photos live in a kept draft, and only a confirmed case empties them. `handleCreate` checks the
 * connection and the fields, then `createFeedback` uploads the photos and sends the case with
 * their addresses. Before the request it replaces `feedbackData` in the notice store, which tells
 * the list to reload.
 */
import { computed, shallowRef } from 'vue'
import { feedbackCreate, feedbackFileLimited, feedbackUploadFile } from '@/backend/endpoints/feedback'
import { dataOf, listFrom } from '@/backend/http'
import { useAppStore } from '@/backend/store/appStore'
import { pickFromList } from '@/device/dialogs/pickers'
import { $alert, $disconnectionShowToast, alertAndWait } from '@/shell/dialogs/dialogs'
import { offerToCheck } from '@/shell/dialogs/lostResponse'
import { sendOnce } from '@/shell/dialogs/sendOnce'
import { whileWaiting } from '@/shell/dialogs/whileWaiting'
import { createField, showFieldError } from '@/shell/forms/fields'
import { keepDraft } from '@/shell/forms/keepDraft'
import { useAction } from '@/shell/page/useAction'
import { useLoad } from '@/shell/page/useLoad'
import { usePageNavigation } from '@/shell/page/usePageNavigation'
import { linkTo } from '@/shell/router/views'
import { useNoticeStore } from '../noticeStore'
import { FileType, offeredTypes, type FeedbackType } from './feedbackTypes'
import { t } from './texts'

/**
 * Gives 0 if the host names no limit for photos, the same value that the form has until the limits
 * are read.
 */
async function readPhotoLimit(comId: string) {
  const limits = listFrom(await feedbackFileLimited(comId))
  return limits.find((limit) => limit.FileType === FileType.photo)?.Limited ?? 0
}

async function upload(photo: File, ComId: string) {
  const form = new FormData()
  form.set('File', photo, photo.name)
  form.set('ComId', ComId)
  return { Url: dataOf(await feedbackUploadFile(form)), FileType: FileType.photo }
}

export function useFeedbackForm(ComId: string) {
  const page = usePageNavigation()
  const types = offeredTypes(ComId)
  const { state } = keepDraft(`feedback/${ComId}`, () => ({
    /** Its text is the chosen type's code. */
    typeField: createField(),
    content: createField(),
    photos: shallowRef<File[]>([]),
  }))
  const { typeField, content, photos } = state
  // The draft brings back its fields with their warnings, which no longer answer anything the user
  // has just done.
  typeField.warning = content.warning = '' // of an earlier visit
  // Compared as text because 0 is a real code: as a number, an empty field would also be 0 and
  // select that type.
  const type = computed(() => types.find(({ id }) => String(id) === typeField.text))
  const { data: photoLimit } = useLoad(() => readPhotoLimit(ComId), 0)

  async function selectType() {
    const chosen = await pickFromList({
      title: t('FeedbackAdd.SelectType'),
      items: types.map(({ id, text }) => ({ value: String(id), text: t(`FeedbackAdd.Type${text}`) })),
      selected: typeField.text || undefined,
      done: t('General.Finish'),
    })
    // Null means that nothing was picked, so the earlier choice and its warning stay.
    if (chosen !== null) Object.assign(typeField, { text: chosen, warning: '' })
  }

  /** Sending again would open a second case. */
  async function warnOfUnconfirmedCase() {
    if (await offerToCheck(t('FeedbackAdd.ViewCases'))) page.open('feedbackList', { comId: ComId })
  }

  const { run: createFeedback } = useAction(
    async ({ id }: FeedbackType) => {
      // Starts empty on each run, so a second attempt after a failure doesn't send a photo twice.
      // `check` fills it, and the request and the thanks read it.
      const Files: Awaited<ReturnType<typeof upload>>[] = []
      async function uploadPhotos() {
        // One at a time, which keeps the user's order. The first failed upload ends the loop.
        for (const photo of photos.value) Files.push(await upload(photo, ComId))
      }
      const feedback = {
        subject: `feedback ${ComId}`,
        title: t('FeedbackAdd.Title'),
        page: linkTo('feedbackList', { comId: ComId }),
        check: () => whileWaiting(uploadPhotos()),
        spinner: true,
      }
      await sendOnce(feedback, () => {
        useNoticeStore().feedbackData = { comId: ComId, detailId: '' } // the list reloads, whatever the outcome
        return feedbackCreate({ Type: id, Content: content.text, Files, ComId })
      })
      // Reached only when the case was accepted. After a failure the user finds the input
      // unchanged.
      typeField.text = content.text = ''
      photos.value = []
      const thanks = t('FeedbackAdd.Thanks') + (Files.length ? `\n${t('FeedbackAdd.Thanks2')}` : '')
      return async () => (await alertAndWait(thanks)) && page.back()
    },
    { errors: { unknown: warnOfUnconfirmedCase, default: () => $alert(t('FeedbackAdd.FailMsg2')) } },
  )

  // Shows one gap at a time, the type before the text. Text of spaces alone counts as missing. The
  // test on `type.value` is on the whole object, so the type with code 0 passes.
  async function handleCreate() {
    if (!useAppStore().onLineType) return $disconnectionShowToast()
    typeField.warning = content.warning = ''
    if (!type.value) await showFieldError(typeField, t('FeedbackAdd.SelectType'))
    else if (!content.text.trim()) await showFieldError(content, t('FeedbackAdd.EnterContent'))
    else await createFeedback(type.value)
  }

  return { type, typeField, content, photos, photoLimit, selectType, handleCreate }
}
