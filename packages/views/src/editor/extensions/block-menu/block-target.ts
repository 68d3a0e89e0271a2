/*
 * Finds the block that a document position belongs to, and tells whether it can be converted and
 * which kind it has now. The resulting target holds a position in the given document, so it must
 * be used before that document changes.
 */
import type { Node } from '@tiptap/pm/model'
import type { TextBlockKind } from './block-kinds.ts'

export interface BlockTarget {
  /**
   * The position directly before the node, so `pos + node.nodeSize` is the one directly after it.
   */
  pos: number
  node: Node
}

export const LIST_ITEM_TYPES: ReadonlySet<string> = new Set(['listItem', 'taskItem'])

/** The block types that can be converted. Tables, images and formulas, for example, can't. */
export const TURNABLE_TYPES: ReadonlySet<string> = new Set([
  'paragraph',
  'heading',
  'codeBlock',
  'blockquote',
  ...LIST_ITEM_TYPES,
  'bulletList',
  'orderedList',
  'taskList',
])

/** Returns the block at a position. In a list, this is the item and not the list. */
export function resolveBlockTarget(doc: Node, position: number): BlockTarget | undefined {
  if (position < 0 || position > doc.content.size) return undefined
  const place = doc.resolve(position)
  // Goes outwards, so the innermost item wins. In "- a\n- b", position 8 before the "b" gives the
  // item at 6.
  for (let depth = place.depth; depth > 0; depth -= 1) {
    const node = place.node(depth)
    if (LIST_ITEM_TYPES.has(node.type.name)) return { pos: place.before(depth), node }
  }
  // Outside lists, the outermost block counts: a paragraph in a quote gives the whole quote.
  if (place.depth > 0) return { pos: place.before(1), node: place.node(1) }
  return place.nodeAfter ? { pos: position, node: place.nodeAfter } : undefined
}

export const canTurnInto = (node: Node): boolean => TURNABLE_TYPES.has(node.type.name)

const kinds: Partial<Record<string, TextBlockKind>> = {
  paragraph: 'paragraph',
  heading1: 'heading1',
  heading2: 'heading2',
  heading3: 'heading3',
  codeBlock: 'codeBlock',
  blockquote: 'blockquote',
  bulletList: 'bulletList',
  orderedList: 'orderedList',
  taskList: 'taskList',
  taskItem: 'taskList',
}

/**
 * Level 2 looks up "heading2". Levels above 3 and plain list items have no entry and give
 * undefined.
 */
export const currentTextBlockKind = ({ type, attrs }: Node): TextBlockKind | undefined =>
  kinds[type.name === 'heading' ? `heading${attrs['level']}` : type.name]
