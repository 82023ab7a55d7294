/*
 * Offers three sample addresses for the message box, and adds no routes of its own.
 */
import type { Area } from '../../area.ts'

export default {
  title: '訊息匣',
  samples: [
    { title: '訊息匣', address: '/messageBox/', as: 'yijun' },
    { title: '訊息匣的聊聊', address: '/messageBox/chat', as: 'yijun' },
    { title: '滿滿的未讀訊息', address: '/messageBox/', as: 'jiahao' },
  ],
} satisfies Area
