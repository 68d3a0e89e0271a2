import type { Node } from '@tiptap/pm/model'

/** The top-level blocks by which two documents differ: `from` up to `oldTo` gave way to `from` up to `newTo`. */
export interface ChangedBlocks {
  from: number
  oldTo: number
  newTo: number
}

/** Documents share what didn't change, so this takes no longer for long texts than counting their blocks. */
export function changedBlocks({ children: before }: Node, { children: after }: Node): ChangedBlocks {
  const isSame = (old: Node | undefined, next: Node | undefined) => old === next || old!.eq(next!)
  const shorter = Math.min(before.length, after.length)
  let from = 0
  while (from < shorter && isSame(before[from], after[from])) from += 1
  let [oldTo, newTo] = [before.length, after.length]
  while (oldTo > from && newTo > from && isSame(before[oldTo - 1], after[newTo - 1]))
    [oldTo, newTo] = [oldTo - 1, newTo - 1]
  return { from, oldTo, newTo }
}
