/** Back-key handlers of what is open above the page (dialogs, sheets, the in-app browser); the topmost is last. */
const handlers: { onBack: () => void }[] = []

/** Returns the function that removes the handler again. */
export function addBackHandler(onBack: () => void): () => void {
  const handler = { onBack }
  handlers.push(handler)
  return () => {
    const index = handlers.indexOf(handler)
    if (index >= 0) handlers.splice(index, 1)
  }
}

export const topBackHandler = () => handlers.at(-1)
