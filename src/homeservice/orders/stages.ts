/** Groups of `process_id`, the stage of an order. */
type Stages = readonly number[]

export const openStages: Stages = [1, 6, 7, 8, 10]
export const endedStages: Stages = [2, 3, 4, 5, 9]
export const doneStages: Stages = [2, 9]
export const cancelledStages: Stages = [3, 4, 5]
/** Nobody has come yet, and there is no quotation. */
export const newStages: Stages = [1, 6, 7]
export const waitingStages: Stages = [1, 6, 7, 8]
/** In service or done. */
export const servicedStages: Stages = [2, 9, 10]

/** A service that has been quoted, or goods that wait to be sent. */
export const quotedStage = 8
export const inServiceStage = 10
