import { detectLinks } from '@quorvel/ui/markdown/detect-links.ts'
import { getChangedRanges } from '@tiptap/core'
import { isChangeOrigin } from '@tiptap/extension-collaboration'
import { isHistoryTransaction } from '@tiptap/pm/history'
import type { Mark, Node } from '@tiptap/pm/model'
import type { EditorState, Transaction } from '@tiptap/pm/state'
import { carryThrough } from '../arming/carry-through.ts'

/** Transaction metadata with the candidates that have been handled. */
export const META_REMOVE = 'issueIdentifierAutolinkRemove'

export const IDENTIFIER_RE = /(?<![A-Za-z0-9_-])[A-Z][A-Z0-9]*-\d+(?![A-Za-z0-9_-])/g
/** Characters that can be part of an identifier. */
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

/** Whether identifiers in this text stay as they are, as in code and links. */
export const isSkippedTextNode = (marks: readonly Mark[], parent: Node | null): boolean =>
  parent?.type.spec.code === true || marks.some(({ type }) => type.name === 'code' || type.name === 'link')

/**
 * Returns the identifiers in a range that are followed by another character. Without one, the user may still be typing.
 * Those in URLs stay as they are.
 */
export function collectCandidates({ doc }: EditorState, start = 0, end = Infinity): FoundIdentifier[] {
  const found: FoundIdentifier[] = []
  doc.nodesBetween(Math.max(0, start), Math.min(end, doc.content.size), ({ text, marks }, position, parent) => {
    if (!text || isSkippedTextNode(marks, parent)) return
    const links = detectLinks(text)
    for (const { 0: identifier, index } of text.matchAll(IDENTIFIER_RE)) {
      const from = position + index
      const to = from + identifier.length
      const isInLink = links.some((link) => link.start <= index && index < link.end)
      if (!isInLink && to < position + text.length && to > start && from < end) found.push({ identifier, from, to })
    }
  })
  return found
}

/**
 * Returns the identifiers that an edit has added: all of a pasted text, otherwise only the one that the last
 * character has completed.
 */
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
  // Otherwise the mention would be created again right after the user has undone it.
  !isHistoryTransaction(transaction)

/** Updates the candidates' positions after a transaction and adds its new ones. */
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

/** Whether the identifier is still at this position. The text may have changed while its issue was being loaded. */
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
