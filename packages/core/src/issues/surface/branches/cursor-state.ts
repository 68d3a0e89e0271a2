/** Null asks for the first page, which is called the head. */
export type Cursor = string | null

/** Which pages of each branch are wanted, in order, for one query. */
export interface BranchCursorState {
  /** What the cursors belong to: the server refuses those of another query. */
  identity: string
  /** By branch key. A branch without an entry has not been started. */
  cursors: ReadonlyMap<string, readonly Cursor[]>
}

export const HEAD_ALONE: readonly Cursor[] = [null]

/** Every branch that is listed starts with its head. The very same state when nothing is missing. */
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
