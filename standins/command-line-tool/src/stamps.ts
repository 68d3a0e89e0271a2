/** Version information that the build inserts. */
export interface Stamps {
  version: string
  commit: string
  buildCommit: string
  date: string
}
declare const TOOL_STAMPS: Stamps | undefined

export const stamps: Stamps =
  typeof TOOL_STAMPS === 'undefined'
    ? { version: 'dev', commit: 'unknown', buildCommit: 'unknown', date: '' }
    : TOOL_STAMPS
