declare module 'commonmark-spec' {
  /** The examples of the CommonMark specification in order. They contain arrows in place of tabs. */
  export const tests: readonly { markdown: string; html: string; section: string; number: number }[]
}
