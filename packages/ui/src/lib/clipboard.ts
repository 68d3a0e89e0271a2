/** Every function here resolves to whether the copy worked; the caller tells the person. */

export async function copyText(text: string): Promise<boolean> {
  try {
    await navigator.clipboard.writeText(text)
    return true
  } catch {
    // Missing outside a secure context, and refused while the page lacks the focus.
    return copyWithCommand(text)
  }
}

/** Rich text for editors, and plain text for everything else. */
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

/** An address that the page may read, or a function that loads the image. */
export type ImageSource = string | (() => Promise<Blob>)

export const canCopyImage = (): boolean =>
  typeof ClipboardItem !== 'undefined' && typeof navigator.clipboard?.write === 'function'

export async function copyImage(source: ImageSource): Promise<boolean> {
  if (!canCopyImage()) return false
  try {
    // The promise goes into the item: a write that waited for the image would no longer count as the person's own action.
    await navigator.clipboard.write([new ClipboardItem({ 'image/png': loadAsPng(source) })])
    return true
  } catch {
    return false
  }
}

/** Clipboards take no other image format. Of an animation only the first frame is left. */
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

/** The legacy command copies what is selected, so the text is selected in a field of its own for a moment. */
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
  // A text field keeps its own selection.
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
