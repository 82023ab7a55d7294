import { startTestTime } from './testTime.ts'

startTestTime()

// happy-dom has no layout, and lacks this method.
if ('document' in globalThis) globalThis.document.elementsFromPoint = () => []
