import { Fragment, type Node } from '@tiptap/pm/model'

const startOf = ({ attrs: { start } }: Node) => (Number.isFinite(start) ? Number(start) : 1)

/** Whether the second list continues the numbering of the first. Some applications create a separate list for each item. */
export const canJoinOrderedLists = (left: Node, right: Node): boolean =>
  left.type.name === 'orderedList' &&
  right.type.name === 'orderedList' &&
  (left.attrs['type'] ?? '1') === (right.attrs['type'] ?? '1') &&
  [1, startOf(left) + left.childCount].includes(startOf(right))

/** Returns the same fragment if there is nothing to join. */
export function repairOrderedListsInFragment(fragment: Fragment): Fragment {
  const repaired: Node[] = []
  for (const node of fragment.content) {
    const content = repairOrderedListsInFragment(node.content)
    const whole = content === node.content ? node : node.copy(content)
    const last = repaired.at(-1)
    if (last && canJoinOrderedLists(last, whole))
      repaired[repaired.length - 1] = last.copy(last.content.append(whole.content))
    else repaired.push(whole)
  }
  const isSame =
    repaired.length === fragment.childCount && repaired.every((node, index) => node === fragment.child(index))
  return isSame ? fragment : Fragment.fromArray(repaired)
}
