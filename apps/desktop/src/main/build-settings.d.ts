/** Settings that the build writes into the main process. */
interface ImportMetaEnv {
  readonly MAIN_VITE_DEV_TOOLBAR?: string
  readonly VITE_HOSTED_SERVER?: string
}
interface ImportMeta {
  readonly env: ImportMetaEnv
}
