import { createPinia, setActivePinia } from 'pinia'
import { startTestTime } from './testTime.ts'

startTestTime()
setActivePinia(createPinia())

// happy-dom has no layout, and lacks this method.
if ('document' in globalThis) globalThis.document.elementsFromPoint = () => []
