import type { IssueColumns, IssuePeekPosition } from './issue-columns.ts'

/** A direction in which to move from one issue to another in a view. */
export type Step = 'next' | 'prev' | 'left' | 'right'

export const ARROW_STEPS: Readonly<Record<string, Step>> = {
  ArrowDown: 'next',
  ArrowUp: 'prev',
  ArrowLeft: 'left',
  ArrowRight: 'right',
}

/** Letter keys for the same steps, in lower case. */
export const LETTER_STEPS: Readonly<Record<string, Step>> = { j: 'next', k: 'prev', h: 'left', l: 'right' }

export const stepFrom = (position: IssuePeekPosition | null, step: Step): string | null =>
  position?.[`${step}Id`] ?? null

export const isSideways = (step: Step): boolean => step === 'left' || step === 'right'

/** Returns the first issue. The keyboard cursor starts there, regardless of the direction of the first key. */
export const firstId = (columns: IssueColumns): string | null => columns.find(({ length }) => length > 0)?.[0] ?? null
