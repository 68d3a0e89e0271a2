import { getChangedRanges } from '@tiptap/core'
import { isChangeOrigin } from '@tiptap/extension-collaboration'
import { isHistoryTransaction } from '@tiptap/pm/history'
import type { Mark, Node } from '@tiptap/pm/model'
import type { EditorState, Transaction } from '@tiptap/pm/state'
import { carryThrough } from '../arming/carry-through.ts'

/** The transaction meta that names the settled candidates. */
export const META_REMOVE = 'issueIdentifierAutolinkRemove'

export const IDENTIFIER_RE = /(?<![A-Za-z0-9_-])[A-Z][A-Z0-9]*-\d+(?![A-Za-z0-9_-])/g
/** A letter that would continue an identifier. */
export const BOUNDARY_RE = /[A-Za-z0-9_-]/

interface FoundIdentifier {
  identifier: string
  from: number
  to: number
}

export interface Candidate extends FoundIdentifier {
  key: number
}

export interface PendingCandidates {
  candidates: readonly Candidate[]
  nextKey: number
}

export const noCandidates: PendingCandidates = { candidates: [], nextKey: 0 }

/** Code and links are left alone. */
export const isSkippedTextNode = (marks: readonly Mark[], parent: Node | null): boolean =>
  parent?.type.spec.code === true || marks.some(({ type }) => type.name === 'code' || type.name === 'link')

/** The identifiers within a range that are followed by another letter, so that nobody is still typing them. */
export function collectCandidates({ doc }: EditorState, start = 0, end = Infinity): FoundIdentifier[] {
  const found: FoundIdentifier[] = []
  doc.nodesBetween(Math.max(0, start), Math.min(end, doc.content.size), ({ text, marks }, position, parent) => {
    if (!text || isSkippedTextNode(marks, parent)) return
    for (const { 0: identifier, index } of text.matchAll(IDENTIFIER_RE)) {
      const from = position + index
      const to = from + identifier.length
      if (to < position + text.length && to > start && from < end) found.push({ identifier, from, to })
    }
  })
  return found
}

/** What an edit brought: of a paste all identifiers, else the one that the last letter completed. */
export function candidatesFromUserTransaction(transaction: Transaction, state: EditorState): FoundIdentifier[] {
  if (transaction.getMeta('paste') === true || transaction.getMeta('uiEvent') === 'paste') {
    const pasted = getChangedRanges(transaction).map(({ newRange }) => newRange)
    if (pasted.length === 0) return []
    const start = Math.min(...pasted.map(({ from }) => from))
    return collectCandidates(state, start, Math.max(...pasted.map(({ to }) => to)))
  }
  const { $from: caret } = state.selection
  if (!caret.parent.isTextblock) return []
  return collectCandidates(state, caret.start(), caret.end()).filter(({ to }) => to === caret.pos - 1)
}

const isEdit = (transaction: Transaction): boolean =>
  transaction.docChanged &&
  !transaction.getMeta('preventUpdate') &&
  !transaction.getMeta(META_REMOVE) &&
  !isChangeOrigin(transaction) &&
  // Else an undone mention would come back at once, and nobody could undo what they did before it.
  !isHistoryTransaction(transaction)

/** Carries the candidates through a change, and adds those of the change itself. */
export function followCandidates(
  transaction: Transaction,
  pending: PendingCandidates,
  _before: EditorState,
  state: EditorState,
): PendingCandidates {
  let { candidates, nextKey } = pending
  if (transaction.docChanged && candidates.length > 0) {
    const change = carryThrough(transaction)
    candidates = candidates
      .map((candidate) => ({ ...candidate, from: change.map(candidate.from, 1), to: change.map(candidate.to, -1) }))
      .filter(({ from, to }) => from < to)
  }
  const settled = transaction.getMeta(META_REMOVE) as number[] | undefined
  if (settled?.length) candidates = candidates.filter(({ key }) => !settled.includes(key))
  const added = isEdit(transaction) ? candidatesFromUserTransaction(transaction, state) : []
  if (added.length > 0) {
    candidates = [...candidates, ...added.map((found, index) => ({ ...found, key: nextKey + index }))]
    nextKey += added.length
  }
  return candidates === pending.candidates ? pending : { candidates, nextKey }
}

/** Whether an identifier still stands there as it was found. Much can happen until its issue is known. */
export function rangeStillPlainIdentifier({ doc }: EditorState, from: number, to: number, identifier: string): boolean {
  const { size } = doc.content
  if (from < 0 || to > size || from >= to || doc.textBetween(from, to) !== identifier) return false
  let isPlain = true
  doc.nodesBetween(from, to, ({ isText, marks }, _position, parent) => {
    if (isText && isSkippedTextNode(marks, parent)) isPlain = false
  })
  const neighbours = doc.textBetween(Math.max(0, from - 1), from) + doc.textBetween(to, Math.min(size, to + 1))
  return isPlain && !BOUNDARY_RE.test(neighbours)
}
