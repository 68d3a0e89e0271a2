import type { Issue } from '@quorvel/core/types/issue.ts'
import { locateInColumns, type IssueColumns } from '../../peek/issue-columns.ts'
import type { IssuePeekActions } from '../../peek/peek-contexts.ts'
import type { IssueSelection } from '../context/selection.tsx'
import { ARROW_STEPS, firstId, isSideways, LETTER_STEPS, stepFrom, type Step } from '../peek/steps.ts'
import { rangeInColumn } from './column-range.ts'

export interface CursorState {
  columns: IssueColumns
  /** Where the next step starts, shown or not. */
  cursorId: string | null
  /** What the other keys act on. */
  shownId: string | null
  cursorIssue: Issue | undefined
  peek: IssuePeekActions | null
  selection: IssueSelection
  selectable: boolean
  openIssue: (issue: Issue) => void
}

export interface CursorOperations {
  moveTo: (issueId: string) => void
  clear: () => void
  /** From which Shift selects. */
  anchor: { current: string | null }
}

type KeyPress = Pick<KeyboardEvent, 'key' | 'metaKey' | 'ctrlKey' | 'shiftKey' | 'repeat'>

/** Acts on a key that was pressed over the issues. Answers whether it had a meaning here. */
export function handleKey(event: KeyPress, state: CursorState, operations: CursorOperations): boolean {
  const { columns, shownId, cursorIssue, peek, selection, selectable, openIssue } = state
  const { clear, anchor } = operations
  const key = event.key.toLowerCase()
  const hasSelection = selectable && selection.selectedIds.size > 0

  if (event.metaKey || event.ctrlKey) {
    if (key !== 'a' || event.shiftKey || !selectable || (shownId === null && !hasSelection)) return false
    selection.select(columns.flat())
    return true
  }
  // Held down, these would undo themselves; the page has no other use for them either.
  if (event.repeat && shownId !== null && ['x', 'enter', ' '].includes(key)) return true

  const step = stepOf(event.key, columns)
  if (step) return move(event.shiftKey, step, state, operations)
  if (key === 'escape') {
    if (hasSelection) {
      selection.clear()
      anchor.current = null
    } else if (shownId !== null) clear()
    else return false
    return true
  }
  if (event.shiftKey || shownId === null) return false
  if (key === 'x' && selectable) {
    selection.toggle(shownId)
    anchor.current = shownId
  } else if (key === 'enter' && cursorIssue) openIssue(cursorIssue)
  else if (key === ' ' && peek) peek.toggle(shownId)
  else return false
  return true
}

function stepOf(key: string, columns: IssueColumns): Step | undefined {
  const step = ARROW_STEPS[key] ?? LETTER_STEPS[key.toLowerCase()]
  if (!step || !isSideways(step)) return step
  // The letters for the sides belong to the peek alone: here they are commands.
  return key in ARROW_STEPS && columns.length >= 2 ? step : undefined
}

function move(isExtending: boolean, step: Step, state: CursorState, { moveTo, anchor }: CursorOperations): boolean {
  const { columns, cursorId, selection, selectable } = state
  if (isExtending && isSideways(step)) return false
  const targetId =
    cursorId === null ? firstId(columns) : (stepFrom(locateInColumns(columns, cursorId), step) ?? cursorId)
  if (targetId === null) return false
  if (isExtending && selectable && cursorId !== null) {
    anchor.current ??= cursorId
    const range = rangeInColumn(columns, anchor.current, targetId)
    if (range) selection.select(range)
  }
  moveTo(targetId)
  return true
}
