import type { Editor } from '@tiptap/core'
import { NodeSelection } from '@tiptap/pm/state'
import type { BlockTarget } from '../extensions/block-menu/block-target.ts'

/** Has the framework move a block to where it is dropped. */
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

/** Blocks are dragged straight up and down, in the margin. The text takes that as a drag along its own edge. */
export function passDragToText({ view }: Editor, event: DragEvent): void {
  if (!view.dragging) return
  const { type, clientY, dataTransfer, altKey, ctrlKey } = event
  const clientX = view.dom.getBoundingClientRect().left + 1
  event.preventDefault()
  view.dom.dispatchEvent(new DragEvent(type, { clientX, clientY, dataTransfer, altKey, ctrlKey, cancelable: true }))
}

/** A drag that ended elsewhere must not make the next drop move this block. */
export function endBlockDrag({ view }: Editor): void {
  view.dragging = null
}
