interface Settings {
  notifications: { isDenied: boolean }
  calendar: { failingStep: string }
  documents: { lacksViewer: boolean }
}

/** A phone setting that the sandbox simulates for a browser. Null without the sandbox. */
export async function simulatedSetting<Name extends keyof Settings>(name: Name) {
  const standIns = import.meta.env.VITE_PHONE_STAND_INS
  if (!standIns) return null
  return fetch(standIns + name)
    .then((response) => response.json() as Promise<Settings[Name] | null>)
    .catch(() => null)
}
