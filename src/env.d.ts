interface ImportMetaEnv {
  readonly VITE_MODE?: 'local' | 'staging' | 'prod'
  readonly VITE_HOSTS?: string
  readonly VITE_SECURE_KEY?: string
  readonly VITE_MAINTENANCE_KEY?: string
  readonly VITE_PUSH_STREAM?: string
}
