/**
 * A sample calendar and an event for trying out calendar features.
 */
export const sampleCalendar = { name: 'Dovrin_社區事務', color: '#15beae' }

/**
 * Hour 24 + 19 rolls over to the next day, so it lasts from 19:30 to 21:00 tomorrow, counted from
 * when the module loads.
 */
export const sampleEvent = {
  title: '管委會例會',
  location: '晴川苑 交誼廳',
  notes: '歡迎住戶列席',
  start: new Date().setHours(24 + 19, 30, 0, 0),
  end: new Date().setHours(24 + 21, 0, 0, 0),
}
