/**
 * The focus ring is for those who move by the Tab key. Browsers also draw it around whatever gets the focus after
 * somebody has typed in a field, as when a page returns.
 */
const { classList } = document.documentElement
addEventListener('keydown', ({ key }) => key === 'Tab' && classList.add('uses-tab-key'), { capture: true })
addEventListener('pointerdown', () => classList.remove('uses-tab-key'), { capture: true })
