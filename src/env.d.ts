interface ImportMetaEnv {
  readonly VITE_MODE?: 'local' | 'staging' | 'prod'
  readonly VITE_HOSTS?: string
  readonly VITE_SECURE_KEY?: string
  readonly VITE_MAINTENANCE_KEY?: string
  readonly VITE_PUSH_STREAM?: string
}

// What comes from outside has no type until someone has looked at it.
interface JSON {
  parse(text: string, reviver?: (this: unknown, key: string, value: unknown) => unknown): unknown
}
interface Body {
  json(): Promise<unknown>
}
