import { detectLinks } from '@quorvel/ui/markdown/detect-links.ts'
import { getChangedRanges } from '@tiptap/core'
import type { Transaction } from '@tiptap/pm/state'

/** Addresses are links once they are stored, so those that were pasted look like it at once. */
export function linkPastedAddresses(transaction: Transaction): Transaction {
  const { doc } = transaction
  const { link, code } = doc.type.schema.marks
  for (const { newRange: pasted } of getChangedRanges(transaction))
    doc.nodesBetween(pasted.from, pasted.to, ({ text, marks, type }, position) => {
      if (!text || link!.isInSet(marks) || code!.isInSet(marks)) return !type.spec.code
      for (const { kind, start, end, target } of detectLinks(text)) {
        const [from, to] = [position + start, position + end]
        if (kind !== 'file' && from >= pasted.from && to <= pasted.to)
          transaction.addMark(from, to, link!.create({ href: target }))
      }
      return false
    })
  return transaction
}
