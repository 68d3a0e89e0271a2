import type { IssueColumns, IssuePeekPosition } from '../../peek/issue-columns.ts'

/** One issue on from another, as a view arranges them. */
export type Step = 'next' | 'prev' | 'left' | 'right'

export const ARROW_STEPS: Readonly<Record<string, Step>> = {
  ArrowDown: 'next',
  ArrowUp: 'prev',
  ArrowLeft: 'left',
  ArrowRight: 'right',
}

/** Lower case. */
export const LETTER_STEPS: Readonly<Record<string, Step>> = { j: 'next', k: 'prev', h: 'left', l: 'right' }

export const stepFrom = (position: IssuePeekPosition | null, step: Step): string | null =>
  position?.[`${step}Id`] ?? null

export const isSideways = (step: Step): boolean => step === 'left' || step === 'right'

/** Where the keyboard begins when it stands nowhere yet: at the first issue, whichever way it was asked to go. */
export const firstId = (columns: IssueColumns): string | null => columns.find(({ length }) => length > 0)?.[0] ?? null
