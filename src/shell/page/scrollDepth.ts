const steps = [10, 20, 30, 40, 50, 60, 70, 80, 90, 100]

/** How far a page has been scrolled, in percent. */
export const scrollDepth = ({ scrollTop, scrollHeight, clientHeight }: Element) =>
  Math.round((scrollTop / (scrollHeight - clientHeight)) * 100)

/** The scroll depths to log at this percentage. Only an exact step counts, and brings the skipped ones with it. */
export const newDepthSteps = (percent: number, deepestLogged: number) =>
  percent % 10 ? [] : steps.filter((step) => step > deepestLogged && step <= percent)
