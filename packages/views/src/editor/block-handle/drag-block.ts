import type { Editor } from '@tiptap/core'
import { NodeSelection } from '@tiptap/pm/state'
import type { BlockTarget } from '../extensions/block-menu/block-target.ts'
import { caretNear } from '../positions/caret-near.ts'

/** Starts a ProseMirror drag, which moves the block on drop. */
export function dragBlock({ view }: Editor, { pos }: BlockTarget, dataTransfer: DataTransfer): void {
  const selection = NodeSelection.create(view.state.doc, pos)
  view.dispatch(view.state.tr.setSelection(selection))
  const slice = selection.content()
  const { dom, text } = view.serializeForClipboard(slice)
  dataTransfer.clearData()
  dataTransfer.setData('text/html', dom.innerHTML)
  dataTransfer.setData('text/plain', text)
  dataTransfer.effectAllowed = 'copyMove'
  const block = view.nodeDOM(pos)
  if (block instanceof Element) dataTransfer.setDragImage(block, 0, 0)
  const dragging = { slice, move: true, node: selection }
  view.dragging = dragging
}

/**
 * Blocks are dragged vertically in the margin. This forwards the event to the text, with the pointer moved to the text's edge.
 */
export function passDragToText({ view }: Editor, event: DragEvent): void {
  if (!view.dragging) return
  const { type, clientY, dataTransfer, altKey, ctrlKey } = event
  const clientX = view.dom.getBoundingClientRect().left + 1
  event.preventDefault()
  view.dom.dispatchEvent(new DragEvent(type, { clientX, clientY, dataTransfer, altKey, ctrlKey, cancelable: true }))
}

/**
 * Clears ProseMirror's drag state. Otherwise the next drop in the text would move this block. Also replaces the selection of the block by a
 * caret, because the next typed letter would replace the block.
 */
export function endBlockDrag({ view }: Editor): void {
  view.dragging = null
  const { selection, doc, tr } = view.state
  if (!selection.empty) view.dispatch(tr.setSelection(caretNear(doc, selection.from)))
}
