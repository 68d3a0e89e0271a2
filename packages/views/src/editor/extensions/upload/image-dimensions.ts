import type { Editor } from '@tiptap/core'
import { findUploadNode } from './ended-uploads.ts'

interface Dimensions {
  width: number
  height: number
}

/** Returns an image's size in pixels, without blocking the page. Undefined if the file is not an image. */
export async function readImageDimensions(file: File): Promise<Dimensions | undefined> {
  try {
    const bitmap = await createImageBitmap(file)
    const { width, height } = bitmap
    bitmap.close()
    return width > 0 && height > 0 ? { width, height } : undefined
  } catch {
    return undefined
  }
}

/** Reserves space for the image, so that the text below doesn't jump. Does nothing after the upload has ended. */
export async function applyImageDimensions(editor: Editor, file: File, uploadId: string): Promise<void> {
  const dimensions = await readImageDimensions(file)
  const found = editor.isDestroyed ? undefined : findUploadNode(editor.state.doc, uploadId)
  if (!dimensions || !found || found.node.attrs['width']) return
  const { tr } = editor.state
  for (const [name, value] of Object.entries(dimensions)) tr.setNodeAttribute(found.pos, name, value)
  editor.view.dispatch(tr.setMeta('addToHistory', false))
  // React renders the image at its size before the next frame, which can move the caret below it out of view.
  const hasCaretBelow = tr.selection.from === found.pos + found.node.nodeSize + 1
  if (hasCaretBelow) requestAnimationFrame(() => editor.isDestroyed || editor.commands.scrollIntoView())
}
