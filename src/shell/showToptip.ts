import { showTopTip } from '@/ui/topTip'

/** What is wrong with an entry, or why it is refused; the field that it speaks about says so too. */
export const showToptip = (text: string) => showTopTip({ text, icon: 'icon-exclamation-mark-circle' })
