import { showTopTip } from '@/ui/topTip'

const icon = 'icon-exclamation-mark-circle'

/** Why something was refused. */
export const showToptip = (text: string) => showTopTip({ text, icon })

/** The same for a reason that stands at its field too, and is read aloud there. */
export const repeatAtTop = (text: string) => showTopTip({ text, icon, isRepeated: true })
