/** All functions here resolve to whether the copy succeeded. The caller must tell the person. */

export async function copyText(text: string): Promise<boolean> {
  try {
    await navigator.clipboard.writeText(text)
    return true
  } catch {
    // The clipboard API is missing in insecure contexts, and rejects if the page isn't focused.
    return copyWithCommand(text)
  }
}

/** Copies rich text for editors, and plain text for everything else. */
export async function copyTextAndHtml(text: string, html: string): Promise<boolean> {
  try {
    const blobOf = (type: string, content: string) => new Blob([content], { type })
    await navigator.clipboard.write([
      new ClipboardItem({ 'text/plain': blobOf('text/plain', text), 'text/html': blobOf('text/html', html) }),
    ])
    return true
  } catch {
    return copyText(text)
  }
}

/** A URL that the page can access, or a function that loads the image. */
export type ImageSource = string | (() => Promise<Blob>)

export const canCopyImage = (): boolean =>
  typeof ClipboardItem !== 'undefined' && typeof navigator.clipboard?.write === 'function'

export async function copyImage(source: ImageSource): Promise<boolean> {
  if (!canCopyImage()) return false
  try {
    // Passes the promise to the item. If the call waited for the image first, the browser would no longer allow it as a
    // user action.
    await navigator.clipboard.write([new ClipboardItem({ 'image/png': loadAsPng(source) })])
    return true
  } catch {
    return false
  }
}

/**
 * Converts an image to PNG, because clipboards support no other format. Only the first frame of an animation is kept.
 */
export async function loadAsPng(source: ImageSource): Promise<Blob> {
  const blob = await (typeof source === 'string' ? fetchBlob(source) : source())
  if (blob.type === 'image/png') return blob
  const address = URL.createObjectURL(blob)
  try {
    const image = new Image()
    image.src = address
    await image.decode()
    return await encodeAsPng(image)
  } finally {
    URL.revokeObjectURL(address)
  }
}

export async function fetchBlob(url: string): Promise<Blob> {
  const response = await fetch(url)
  if (!response.ok) throw new Error(`image fetch failed: ${response.status}`)
  return response.blob()
}

async function encodeAsPng(image: HTMLImageElement): Promise<Blob> {
  const canvas = document.createElement('canvas')
  canvas.width = image.naturalWidth
  canvas.height = image.naturalHeight
  const context = canvas.getContext('2d')
  if (!context || canvas.width === 0 || canvas.height === 0) throw new Error('image has no drawable size')
  context.drawImage(image, 0, 0)
  const png = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, 'image/png'))
  if (!png) throw new Error('PNG encode failed')
  return png
}

/** The legacy command copies the selection, so the text is briefly selected in a temporary field. */
function copyWithCommand(text: string): boolean {
  if (typeof document === 'undefined') return false
  const restore = rememberFocusAndSelection()
  const field = document.createElement('textarea')
  field.value = text
  field.readOnly = true
  Object.assign(field.style, {
    position: 'fixed',
    top: '0',
    left: '0',
    width: '1px',
    height: '1px',
    padding: '0',
    border: 'none',
    opacity: '0',
    pointerEvents: 'none',
  })
  try {
    document.body.append(field)
    field.focus({ preventScroll: true })
    field.select()
    return document.execCommand('copy')
  } catch {
    return false
  } finally {
    field.remove()
    restore()
  }
}

function rememberFocusAndSelection(): () => void {
  const focused = document.activeElement instanceof HTMLElement ? document.activeElement : null
  const giveFocusBack = () => {
    if (focused?.isConnected && document.activeElement !== focused) focused.focus({ preventScroll: true })
  }
  // Only other selections must be restored, because a text field restores its own.
  const isInField = focused instanceof HTMLInputElement || focused instanceof HTMLTextAreaElement
  const selection = isInField ? null : document.getSelection()
  if (!selection) return giveFocusBack

  const { anchorNode, anchorOffset, focusNode } = selection
  const range = selection.rangeCount > 0 ? selection.getRangeAt(0).cloneRange() : null
  const isBackward =
    range !== null && !range.collapsed && anchorNode === range.endContainer && anchorOffset === range.endOffset
  return () => {
    giveFocusBack()
    if (!range) selection.removeAllRanges()
    else if (anchorNode?.isConnected && focusNode?.isConnected) {
      const { startContainer, startOffset, endContainer, endOffset } = range
      if (isBackward) selection.setBaseAndExtent(endContainer, endOffset, startContainer, startOffset)
      else selection.setBaseAndExtent(startContainer, startOffset, endContainer, endOffset)
      giveFocusBack()
    }
  }
}
