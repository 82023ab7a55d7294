/** "next" is still to come. The others tell how a step ended, or how the current one stands. */
export type StepLook = 'next' | 'past' | 'pastError' | 'success' | 'error' | 'warning'

export interface Step {
  title: string
  look: StepLook
  details: string[]
}
