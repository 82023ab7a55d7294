/** Back-key handlers of what is open above the page (dialogs, sheets, the in-app browser); the topmost is last. */
const handlers: { onBack: () => void }[] = []

/** Raised on the document when something opens above the page, or closes. */
export const backStackChange = 'backstackchange'
const notify = () => document.dispatchEvent(new Event(backStackChange))

/** Returns the function that removes the handler again. */
export function addBackHandler(onBack: () => void): () => void {
  const handler = { onBack }
  handlers.push(handler)
  notify()
  return () => {
    const index = handlers.indexOf(handler)
    if (index >= 0) handlers.splice(index, 1)
    notify()
  }
}

export const topBackHandler = () => handlers.at(-1)
