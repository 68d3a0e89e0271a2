/** The start of a page. Null requests the first page, which is called the head. */
export type Cursor = string | null

/** The wanted pages of each branch for one query, in order. */
export interface BranchCursorState {
  /** Identifies the query, because the server refuses cursors of another one. */
  identity: string
  /** By branch key. A branch without an entry hasn't started loading. */
  cursors: ReadonlyMap<string, readonly Cursor[]>
}

export const HEAD_ALONE: readonly Cursor[] = [null]

/** Adds the first page of every new branch. Returns the same state if none is missing. */
export function rebaseCursorState(
  state: BranchCursorState,
  identity: string,
  statuses: readonly string[],
): BranchCursorState {
  const held = state.identity === identity ? state.cursors : new Map<string, readonly Cursor[]>()
  const missing = statuses.filter((key) => !held.get(key)?.length)
  if (state.identity === identity && missing.length === 0) return state
  return { identity, cursors: new Map([...held, ...missing.map((key) => [key, HEAD_ALONE] as const)]) }
}

export const withCursors = (state: BranchCursorState, key: string, cursors: readonly Cursor[]): BranchCursorState => ({
  ...state,
  cursors: new Map(state.cursors).set(key, cursors),
})
