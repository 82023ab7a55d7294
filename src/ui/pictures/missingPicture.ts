/**
 * Locates the image that `PlainPicture` shows when its source fails.
 */
export const missingPicture = '/static/img/lazyLoad/cantdisplay-image@3x.png'
