/** Resolves once the next frame has been drawn, or after 200 ms in the background, where none are. */
export const afterNextPaint = () =>
  new Promise((resolve) => {
    requestAnimationFrame(() => setTimeout(resolve))
    setTimeout(resolve, 200)
  })
