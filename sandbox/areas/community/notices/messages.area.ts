/*
 * Lists the personal messages that the office sends to a household, and lets the office send
 * another. The action puts the message at the front of the shared array, raises the community's
 * counter under toolId and then pushes a notification. Fetching the list sets that counter back to
 * 0. The attachments are built once, when the module loads.
 */
import { defineData, type Area } from '../../../area.ts'
import type { Request } from '../../../endpoint.ts'
import { pdf, type StoredFile } from '../../../files.ts'
import { householdInput } from '../../../inputs.ts'
import { dateText } from '../../../world/world.ts'
import { findHousehold, notifyHousehold, ownHouseholds } from '../office.ts'

/**
 * The key in community.tools whose number counts the messages that haven't been fetched; the
 * action and list must use the same one.
 */
const toolId = 47

interface Message {
  household: number
  time: number
  text: string
  /**
   * Tied to the keys of files, so a path without a stored file fails the type check.
   */
  files?: (keyof typeof files)[]
  type?: string
}

/** The office's two-second chime, as a WAV file. */
function chime(): StoredFile {
  // At 8000 one-byte samples a second, the two seconds take 16,000 bytes. The first second is a
  // tone of 659 Hz, the second one of 523 Hz, and each fades evenly to silence. The swing of 60
  // around the midpoint 128 stays between 68 and 188, so it fits a byte.
  const rate = 8000
  const samples = Buffer.alloc(2 * rate).map((_, index) => {
    const pitch = index < rate ? 659 : 523
    return 128 + 60 * Math.sin((2 * Math.PI * pitch * index) / rate) * (1 - (index % rate) / rate)
  })
  // The dots hold the place of the numbers written below and keep the header at exactly 44 bytes;
  // a dot more or less would shift the fields after it.
  const header = Buffer.from('RIFF....WAVEfmt ....................data....')
  // Keys are byte offsets. Two of the values fill a pair of 16-bit fields in one little-endian
  // write: 0x10001 is PCM format 1 with 1 channel, and 0x80001 is 1 byte per sample frame with 8
  // bits per sample. The size at offset 4 is 36 + 16,000 = 16,036.
  const numbers = { 4: 36 + samples.length, 16: 16, 20: 0x10001, 24: rate, 28: rate, 32: 0x80001, 40: samples.length }
  for (const [offset, value] of Object.entries(numbers)) header.writeUInt32LE(value, Number(offset))
  return { type: 'audio/wav', body: Buffer.concat([header, samples]) }
}

const files = {
  '/messages/voice.m4a': chime(),
  '/messages/parking.pdf': pdf('車位抽籤結果', [
    'B 棟 12 樓之 3：B3 第 112 號車位',
    '請於月底前到管理室更換車道感應卡。',
  ]),
  '/messages/repair.pdf': pdf('修繕完工單', ['項目：陽台排水管疏通', '費用由公共基金支付。']),
}

/**
 * Sorted from newest to oldest, because list pages through the messages without sorting them.
 */
const history: [minutesAgo: number, text: string, more?: Partial<Message>][] = [
  [1, '您的訪客王小姐已抵達大廳，請問方便讓她上樓嗎？'],
  [
    25,
    '管理室留了一段語音給您，附件是今年的車位抽籤結果。',
    { files: ['/messages/parking.pdf', '/messages/voice.m4a'] },
  ],
  [90, '您有一件包裹到了。', { type: 'Postal' }],
  [300, '您停在 B3 的車子大燈還亮著，請下樓確認。'],
  [1200, '您寄放的鑰匙已由張志豪先生取回。', { files: ['/messages/voice.m4a'] }],
  [1500, '陽台排水管已經疏通，完工單請見附件。\n如果還有積水，請再告訴我們。', { files: ['/messages/repair.pdf'] }],
  [3000, '明天上午 10 點消防安檢會到府測試偵煙器，約需 5 分鐘。'],
  [5000, '本期管理費已經入帳，謝謝您。', { type: 'Bill' }],
  [7200, '您申請的第二張門禁卡已經做好，請帶證件到管理室領取。'],
  [11_000, '有住戶在中庭撿到一頂兒童安全帽，可能是您家的。'],
  [16_000, '走廊的鞋櫃請在本週內移入室內，以保持逃生通道暢通。'],
  [23_000, '您借用的推車還沒歸還，方便時請送回管理室。'],
  [31_000, '裝修保證金已退回您的帳戶，請查收。'],
  [44_000, '對講機已經修好，請撥到管理室測試一下。'],
  [60_000, '歡迎入住晴川苑！有任何問題，都可以到一樓管理室找我們。'],
]

const messagesIn = defineData((): Message[] =>
  history.map(([minutes, text, more]) => ({ household: 1203, time: Date.now() - minutes * 60_000, text, ...more })),
)

/**
 * Reading has a side effect: a request for any page clears the whole counter, whatever number of
 * messages it returns.
 */
function list(request: Request) {
  const { world, number, fileUrl } = request
  const own = ownHouseholds(request)
  const { community } = findHousehold(world, own[0] ?? 0)
  // The check leaves a community without this entry as it is, instead of adding one with 0.
  if (community.tools[toolId]) community.tools[toolId] = 0
  return {
    Messages: messagesIn(world)
      .filter(({ household }) => own.includes(household))
      .slice(number('Offset'), number('Offset') + number('MaxCount'))
      .map((message) => ({
        MessageType: message.type ?? 'CommunityPushNotification',
        Content: message.text,
        PushDate: dateText(message.time),
        Community: community.name,
        Files:
          message.files?.map((path) =>
            path.endsWith('.m4a')
              ? { Url: fileUrl(path), MimeType: 'audio/m4a', Metadata: { Duration: '00:02' } }
              : { Url: fileUrl(path), MimeType: files[path].type, Metadata: null },
          ) ?? null,
      })),
  }
}

export default {
  title: '個人通知',
  files,
  routes: {
    core: [
      {
        method: 'GET',
        path: '/v3.51/Message/Notification/List',
        scheme: 'CommunityUser',
        query: { ComId: 'text', Offset: 'number', MaxCount: 'number' },
        answer: list,
      },
    ],
  },
  actions: {
    sendPersonalMessage: {
      title: '管理室傳送個人通知',
      inputs: { household: householdInput, message: { label: '內容', initial: '您的外送到了，請下樓領取。' } },
      run({ world, pushes, text, number }) {
        const { household, community } = findHousehold(world, number('household'))
        messagesIn(world).unshift({ household: household.id, time: Date.now(), text: text('message') })
        // The entry may be missing, so counting starts from 0: the first message makes it 1, the
        // next 2, until list resets it.
        community.tools[toolId] = (community.tools[toolId] ?? 0) + 1
        notifyHousehold({ world, pushes }, household.id, { message: text('message'), FeatureName: 'Msg' })
        return `已經通知 ${household.note}。`
      },
    },
  },
  samples: [
    { title: '個人通知', address: '/myMsg/', as: 'yijun' },
    { title: '個人通知，沒有訊息', address: '/myMsg/?comId=21090302', as: 'yijun' },
  ],
} satisfies Area
