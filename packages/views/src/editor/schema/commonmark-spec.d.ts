declare module 'commonmark-spec' {
  /** The examples of the CommonMark text, in order. Tabs are shown as arrows. */
  export const tests: readonly { markdown: string; html: string; section: string; number: number }[]
}
