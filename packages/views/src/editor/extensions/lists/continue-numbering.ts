import { getChangedRanges } from '@tiptap/core'
import type { Node } from '@tiptap/pm/model'
import type { Transaction } from '@tiptap/pm/state'

const isNumbered = (node: Node | null): node is Node => node?.type.name === 'orderedList'

/**
 * Lets the second part of a numbered list that `edit` has split continue the numbering of the first. ProseMirror gives
 * both parts the same start number. `tr` can already hold other changes after the edit.
 */
export function continueNumbering(edit: Transaction, tr: Transaction): void {
  const map = (position: number) => tr.mapping.map(edit.mapping.map(position))
  for (const { oldRange } of getChangedRanges(edit))
    edit.before.nodesBetween(oldRange.from, oldRange.to, (list, position) => {
      if (list.isTextblock) return false
      if (!isNumbered(list)) return true
      const $first = tr.doc.resolve(map(position))
      const $lastItem = tr.doc.resolve(map(position + list.nodeSize - 1 - list.lastChild!.nodeSize))
      const [first, second] = [$first.nodeAfter, $lastItem.parent]
      const isSplit = isNumbered(first) && isNumbered(second) && first !== second
      if (isSplit && $lastItem.node(-1) === $first.parent && second.attrs['start'] === list.attrs['start'])
        tr.setNodeAttribute($lastItem.before(), 'start', first.attrs['start'] + first.childCount)
      return true
    })
}
