import { isChangeOrigin } from '@tiptap/extension-collaboration'
import type { Transaction } from '@tiptap/pm/state'
import { StepMap, type Mappable } from '@tiptap/pm/transform'

/**
 * Where positions go in a change. Those of co-editors replace whole blocks, whose positions the change's own mapping would
 * lose although their text stands as it stood.
 */
export function carryThrough(transaction: Transaction): Mappable {
  if (!isChangeOrigin(transaction)) return transaction.mapping
  const [before, after] = [transaction.before.content, transaction.doc.content]
  const start = before.findDiffStart(after)
  const end = before.findDiffEnd(after)
  if (start === null || !end) return StepMap.empty
  // Text that repeats itself matches from both sides.
  const overlap = Math.max(0, start - Math.min(end.a, end.b))
  return new StepMap([start, end.a + overlap - start, end.b + overlap - start])
}
