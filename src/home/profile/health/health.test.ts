/*
 * Tests the height form of the health card, from cleaning the typed text to saving it and opening
 * the measurement page. The endpoints, browser and dialogs are mocked, so each test sets the
 * servers' answers and checks which calls follow. `openForm` mounts the card, opens its popup and
 * returns the actions that the tests combine.
 */
import { enableAutoUnmount, flushPromises, mount } from '@vue/test-utils'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { accountHealthyMeasurement, loadPersonalInfo } from '@/backend/endpoints/account'
import { serviceAccountSetUpdateServiceAccountTransferEndByAccountData as saveProfile } from '@/backend/endpoints/memberAccounts'
import { refusalWith, responseWith } from '@/backend/fakeBackEnd'
import type { PersonalInfo } from '@/backend/session/membership'
import { Browser } from '@/navigation/browser/browser'
import { $errorAlert } from '@/shell/dialogs/dialogs'
import { cleanHeight } from './healthForm'
import HealthyCard from './HealthyCard.vue'

vi.mock('@/backend/endpoints/account')
vi.mock('@/backend/endpoints/memberAccounts')
vi.mock('@/navigation/browser/browser')
vi.mock('@/shell/dialogs/dialogs')
// The page counts as in front throughout. These are plain functions rather than mocks, so the
// reset before each test leaves them alone.
vi.mock('@/shell/page/usePageEvents', () => ({ usePageEvents: () => ({ isInFront: { value: true } }) }))
enableAutoUnmount(afterEach)

const member = { Name: '林怡君', Birthday: '1988-05-17 00:00:00', Gender: 'female', Height: 163 }
/**
 * Replaces the real popup with one that renders its slots in place, so the card's wrapper can find
 * the fields and the footer button.
 */
const AppPopup = {
  props: ['opened'],
  template: '<div v-if="opened"><slot /><footer><slot name="footer" /></footer></div>',
}

async function openForm(personalInfo: PersonalInfo = member) {
  const card = mount(HealthyCard, { props: { loginStatus: true, personalInfo }, global: { stubs: { AppPopup } } })
  const open = () => card.get('button').trigger('click')
  const agree = () => card.get('[type=checkbox]').setValue(true)
  await open()
  return {
    open,
    agree,
    typeHeight: (text: string) => card.get('[inputmode=decimal]').setValue(text),
    canSubmit: () => !card.get<HTMLButtonElement>('footer button').element.disabled,
    // Consent comes first because the button is disabled without it. Flushing the promises lets
    // the mocked requests settle before the test checks their effects.
    submit: () =>
      agree()
        .then(() => card.get('footer button').trigger('click'))
        .then(flushPromises),
  }
}

beforeEach(() => {
  // The reset also drops answers set by the previous test, such as a refused save, so the defaults
  // have to be set after it.
  vi.resetAllMocks()
  vi.mocked(loadPersonalInfo).mockResolvedValue(member)
  vi.mocked(saveProfile).mockResolvedValue(responseWith(null))
  vi.mocked(accountHealthyMeasurement).mockResolvedValue(
    responseWith({ HealthyMeasurementUrl: 'https://health.test/' }),
  )
})

// Extra digits are cut, not rounded: 175.55 becomes 175.5. A trailing point is kept, so that a
// decimal can still be typed after it.
it.each([
  ['175.55', '175.5'],
  ['1755', '175'],
  ['1a7', '17'],
  ['1755.', '175.'],
  ['17..5', '17.'],
])('cleans the height %s to %s', (typed, cleaned) => {
  expect(cleanHeight(typed)).toBe(cleaned)
})

// Each case spoils one field of a valid member: two dates that stand for no birthday, a gender of
// 0, and a height without digits.
it.each([{ Birthday: '0001-01-01 00:00:00' }, { Birthday: '1901-01-01 00:00:00' }, { Gender: 0 }, { Height: '.' }])(
  'cannot be submitted with %o',
  async (change) => {
    const form = await openForm({ ...member, ...change })
    // With consent given, a disabled button can only come from the changed field.
    await form.agree()
    expect(form.canSubmit()).toBe(false)
  },
)

// The stored height of 163 is left as it is, so the form goes straight to the measurement page.
// Reopening it must clear the consent, which disables the button again.
it('does not save an unchanged height, and asks for consent on every visit', async () => {
  const form = await openForm()
  await form.submit()
  expect(saveProfile).not.toHaveBeenCalled()
  expect(Browser).toHaveBeenCalledWith('https://health.test/', { trusted: true })
  await form.open()
  expect(form.canSubmit()).toBe(false)
})

it("saves a new height with another phone's changes, and stops if that is refused", async () => {
  // The reloaded name differs from the one the card was mounted with. Saving must send the
  // reloaded name, or it would undo the change made elsewhere.
  vi.mocked(loadPersonalInfo).mockResolvedValue({ ...member, Name: '林小怡' })
  vi.mocked(saveProfile).mockRejectedValue(refusalWith())
  const form = await openForm()
  await form.typeHeight('164.55')
  await form.submit()
  expect(saveProfile).toHaveBeenCalledWith({
    userName: '林小怡',
    height: '164.5',
    gender: 'female',
    birthday: '1988-05-17',
  })
  expect($errorAlert).toHaveBeenCalled()
  expect(Browser).not.toHaveBeenCalled()
})
