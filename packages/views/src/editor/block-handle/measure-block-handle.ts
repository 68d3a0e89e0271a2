import type { Editor } from '@tiptap/core'
import type { EditorView } from '@tiptap/pm/view'
import type { TextBlockKind } from '../extensions/block-menu/block-kinds.ts'
import {
  currentTextBlockKind,
  LIST_ITEM_TYPES,
  resolveBlockTarget,
  type BlockTarget,
} from '../extensions/block-menu/block-target.ts'
import { scrollContainersOf } from '../layout/scroll-containers.ts'

/** The height of the buttons. */
export const HANDLE_HEIGHT = 24
/** The space that the handle needs to the left of a block. */
export const HANDLE_OFFSET = 48
/** The width of a list item's bullet or number. */
const LIST_MARKER_GAP = 20

/** The position of the handle in pixels, relative to the container. */
export interface BlockHandlePosition {
  target: BlockTarget
  top: number
  left: number
  width: number
  height: number
  /** The offset of the buttons inside the handle. */
  buttonTop: number
  /** True if the margin is too narrow for two buttons side by side. They are then stacked. */
  isNarrow: boolean
}

/** Returns the vertical centre of a block's first line of text. Undefined for blocks without text, such as images. */
export function firstLineCenter(view: EditorView, { pos, node }: BlockTarget): number | undefined {
  let start = node.isTextblock ? pos + 1 : undefined
  node.descendants((child, offset) => {
    if (child.isTextblock) start ??= pos + offset + 2
    return start === undefined
  })
  if (start === undefined) return undefined
  const { top, bottom } = view.coordsAtPos(start)
  return (top + bottom) / 2
}

/**
 * Returns the list item in the pointer's row. Over a bullet or checkbox, the element below the pointer is the list
 * or an outer item.
 */
function itemOfRow(view: EditorView, block: BlockTarget, clientY: number): BlockTarget {
  const isList = block.node.type.isInGroup('list')
  if (!isList && !LIST_ITEM_TYPES.has(block.node.type.name)) return block
  let item = block
  block.node.descendants((node, offset, parent) => {
    if (!LIST_ITEM_TYPES.has(node.type.name)) return node.type.isInGroup('list')
    const pos = block.pos + 1 + offset
    const { top, bottom } = (view.nodeDOM(pos) as Element).getBoundingClientRect()
    const isInRow = top <= clientY && clientY <= bottom
    // The gap between two items belongs to the upper one.
    if (isInRow || (parent === block.node && top <= clientY)) item = { pos, node }
    return isInRow
  })
  return item
}

/** Returns the handle's position for a pointer position. In the margin, this is the block at the same height. */
export function measureBlockHandle(
  { isDestroyed, isEditable, view }: Editor,
  container: Element,
  clientX: number,
  clientY: number,
): BlockHandlePosition | undefined {
  if (isDestroyed || !isEditable) return undefined
  const text = view.dom.getBoundingClientRect()
  if (clientY < text.top || clientY > text.bottom) return undefined
  const left = Math.max(text.left + 1, Math.min(clientX, text.right - 1))
  const found = view.posAtCoords({ left, top: clientY })
  const around = found && resolveBlockTarget(view.state.doc, found.inside >= 0 ? found.inside : found.pos)
  return around ? handleOfBlock(view, container, itemOfRow(view, around, clientY)) : undefined
}

export function handleOfBlock(
  view: EditorView,
  container: Element,
  target: BlockTarget,
): BlockHandlePosition | undefined {
  const element = view.nodeDOM(target.pos)
  if (!(element instanceof HTMLElement)) return undefined

  const [block, frame] = [element.getBoundingClientRect(), container.getBoundingClientRect()]
  const center = firstLineCenter(view, target) ?? block.top + HANDLE_HEIGHT / 2
  const width = HANDLE_OFFSET + (target.node.type.name === 'listItem' ? LIST_MARKER_GAP : 0)
  const edge = scrollContainersOf(container)[0]?.getBoundingClientRect().left ?? 0
  return {
    target,
    top: block.top - frame.top,
    left: block.left - frame.left - width,
    width,
    height: Math.max(block.height, HANDLE_HEIGHT),
    buttonTop: Math.max(0, center - block.top - HANDLE_HEIGHT / 2),
    isNarrow: block.left - width < edge,
  }
}

/** Returns the type of a block. That of a list item is the type of its list. */
export function targetKind({ state }: Editor, { pos, node }: BlockTarget): TextBlockKind | undefined {
  return currentTextBlockKind(node.type.name === 'listItem' ? state.doc.resolve(pos).parent : node)
}
