import { Extension, getChangedRanges } from '@tiptap/core'
import { isChangeOrigin } from '@tiptap/extension-collaboration'
import { isHistoryTransaction } from '@tiptap/pm/history'
import type { Node } from '@tiptap/pm/model'
import { Plugin, type EditorState, type Transaction } from '@tiptap/pm/state'
import { continueNumbering } from './continue-numbering.ts'
import { canJoinOrderedLists } from '../paste/repair-ordered-lists.ts'

const isList = ({ type }: Node) => type.isInGroup('list')

/** After a numbered list was split, new items in its first part can repeat numbers of its second part. */
const repeatsNumbers = ({ attrs, childCount }: Node, { attrs: { start, type } }: Node) =>
  attrs['type'] === type && start > attrs['start'] && start < attrs['start'] + childCount

const belongTogether = (before: Node | null, after: Node) =>
  before !== null &&
  isList(after) &&
  (before.sameMarkup(after) || canJoinOrderedLists(before, after) || repeatsNumbers(before, after))

/** Whether the person has just changed the text, and not undo, redo, the application or a colleague. */
export const isOwnEdit = (transaction: Transaction) =>
  transaction.docChanged &&
  transaction.getMeta('addToHistory') !== false &&
  !isHistoryTransaction(transaction) &&
  !isChangeOrigin(transaction)

function joinLists(transactions: readonly Transaction[], _before: EditorState, { doc, tr }: EditorState) {
  const edit = transactions.findLast(isOwnEdit)
  if (edit?.doc !== doc) return null
  const seams = new Set<number>()
  for (const { newRange } of getChangedRanges(edit))
    doc.nodesBetween(newRange.from, Math.min(newRange.to + 1, doc.content.size), (node, position, parent, index) => {
      if (position >= newRange.from && belongTogether(parent!.maybeChild(index - 1), node)) seams.add(position)
      return !node.isTextblock
    })
  // Joins from the end, so that earlier positions stay valid.
  for (const seam of [...seams].toSorted((one, other) => other - one)) tr.join(seam)
  continueNumbering(edit, tr)
  return tr.docChanged ? tr : null
}

/** Joins two parts of a list when the text between them is deleted. Adjacent lists in a stored text stay separate. */
export const JoinLists = Extension.create({
  name: 'joinLists',
  addProseMirrorPlugins: () => [new Plugin({ appendTransaction: joinLists })],
})
