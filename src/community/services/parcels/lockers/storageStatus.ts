/*
 * Translates the numeric status of a parcel's storage request into what a page shows: the step
 * reached, its severity, a title and the action on offer. One table drives it all: its keys give
 * both the type of a known status and the check at run time, so a new row extends the two
 * together. `historyOf` joins each record with its row.
 */
import type { ApplyStorageRecord } from '@/backend/endpoints/smartLockers'
import type { KeyOf } from '@/i18n/messages'
import type { t } from '../texts'

type Text = KeyOf<typeof t>

interface StorageStatus {
  /** 0 not requested, 1 requested or cancelled, 2 in a locker, 3 ended by the office, 4 collected */
  stepIndex: number
  statusLevel: 'normal' | 'warning' | 'error'
  title?: Text
  /**
   * Absent for statuses 2, 4 and 8, which offer nothing to do.
   */
  action?: 'apply' | 'cancel' | 'applyAgain'
}

export const StatusId = { atOffice: 6, declined: 7 } as const

/**
 * `satisfies` checks the rows but keeps their literal keys; a type annotation would widen them to
 * any number.
 */
const statusMap = {
  1: { stepIndex: 1, statusLevel: 'normal', title: 'SmartLockerSchedule.StepTitleName1', action: 'cancel' },
  2: { stepIndex: 2, statusLevel: 'normal', title: 'SmartLockerSchedule.StepTitleName3' },
  3: { stepIndex: 1, statusLevel: 'error', title: 'SmartLockerSchedule.StepTitleName2', action: 'applyAgain' },
  4: { stepIndex: 4, statusLevel: 'normal', title: 'SmartLockerSchedule.StepTitleName7' },
  5: { stepIndex: 3, statusLevel: 'warning', title: 'SmartLockerSchedule.StepTitleName5', action: 'applyAgain' },
  6: { stepIndex: 0, statusLevel: 'normal', action: 'apply' },
  7: { stepIndex: 3, statusLevel: 'error', title: 'SmartLockerSchedule.StepTitleName4', action: 'applyAgain' },
  8: { stepIndex: 3, statusLevel: 'warning', title: 'SmartLockerSchedule.StepTitleName6' },
} satisfies Record<number, StorageStatus>

export type StorageStep = ApplyStorageRecord & StorageStatus & { StatusId: keyof typeof statusMap }

const isKnown = (id: number): id is keyof typeof statusMap => id in statusMap

/** The steps of a request, the current one last. Throws for an unknown status, which would offer the wrong action. */
export function historyOf(records: ApplyStorageRecord[], receivedAt: string): StorageStep[] {
  // Without a request there is still one step, so a last one exists and offers 'apply'.
  const steps = records.length ? records : [{ StatusId: StatusId.atOffice, CreatedAt: receivedAt, Note: '' }]
  return steps.map((record) => {
    const id = record.StatusId
    if (!isKnown(id)) throw new Error('Unknown storage status')
    // `StatusId` is set again to carry the narrowed type, which the spread record lacks.
    return { ...record, ...statusMap[id], StatusId: id }
  })
}
