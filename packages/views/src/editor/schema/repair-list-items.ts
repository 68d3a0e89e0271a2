import type { JSONContent } from '@tiptap/core'

export interface RepairedNode {
  node: JSONContent
  changed: boolean
}

/**
 * Adds a paragraph to list items without one. Such an item can't contain the caret, and the binding for shared
 * documents would delete it for every user.
 */
export function repairListItems(node: JSONContent): RepairedNode {
  const children = node.content?.map(repairListItems) ?? []
  const content = children.map((child) => child.node)
  const isItem = node.type === 'listItem' || node.type === 'taskItem'
  const needsParagraph = isItem && content[0]?.type !== 'paragraph'
  if (!needsParagraph && !children.some(({ changed }) => changed)) return { node, changed: false }
  return { node: { ...node, content: needsParagraph ? [{ type: 'paragraph' }, ...content] : content }, changed: true }
}
