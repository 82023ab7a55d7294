/** A step of opening the room has failed. The message is shown to the user. */
export class StepFailure extends Error {}

export const startStep = <T>(message: string, step: Promise<T>) =>
  step.catch((cause: unknown) => {
    throw new StepFailure(message, { cause })
  })
