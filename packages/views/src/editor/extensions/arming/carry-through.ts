import { isChangeOrigin } from '@tiptap/extension-collaboration'
import type { Transaction } from '@tiptap/pm/state'
import { StepMap, type Mappable } from '@tiptap/pm/transform'

/**
 * Maps positions through a transaction. Changes by other users replace whole blocks, so ProseMirror's own mapping
 * would lose positions in them even if their text is unchanged.
 */
export function carryThrough(transaction: Transaction): Mappable {
  if (!isChangeOrigin(transaction)) return transaction.mapping
  const [before, after] = [transaction.before.content, transaction.doc.content]
  const start = before.findDiffStart(after)
  const end = before.findDiffEnd(after)
  if (start === null || !end) return StepMap.empty
  // In repetitive text, the common start and the common end can overlap.
  const overlap = Math.max(0, start - Math.min(end.a, end.b))
  return new StepMap([start, end.a + overlap - start, end.b + overlap - start])
}
