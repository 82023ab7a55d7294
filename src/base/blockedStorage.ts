/** Keeps its entries as properties, like the browser's own, until the app ends. */
class MemoryStorage {
  [name: string]: unknown

  getItem(name: string) {
    return Object.hasOwn(this, name) ? this[name] : null
  }

  setItem(name: string, text: string) {
    this[name] = text
  }

  removeItem(name: string) {
    Reflect.deleteProperty(this, name)
  }

  clear() {
    Object.keys(this).forEach((name) => this.removeItem(name))
  }
}

// A browser that blocks storage throws at the mere name.
for (const name of ['localStorage', 'sessionStorage'] as const)
  try {
    window[name].getItem('')
  } catch {
    Object.defineProperty(window, name, { value: new MemoryStorage() })
  }
