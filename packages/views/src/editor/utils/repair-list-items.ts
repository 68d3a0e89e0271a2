import type { JSONContent } from '@tiptap/core'

export interface RepairedNode {
  node: JSONContent
  changed: boolean
}

/**
 * Gives every list item the paragraph that it begins with. An item without one holds no caret, and the binding of shared
 * documents would delete it with its text, for everyone.
 */
export function repairListItems(node: JSONContent): RepairedNode {
  const children = node.content?.map(repairListItems) ?? []
  const content = children.map((child) => child.node)
  const isItem = node.type === 'listItem' || node.type === 'taskItem'
  const needsParagraph = isItem && content[0]?.type !== 'paragraph'
  if (!needsParagraph && !children.some(({ changed }) => changed)) return { node, changed: false }
  return { node: { ...node, content: needsParagraph ? [{ type: 'paragraph' }, ...content] : content }, changed: true }
}
