/** Describes a right-click with the fields of Electron's "context-menu" event. */
export function describeClick(event: MouseEvent): object {
  const path = event.composedPath().filter((part) => part instanceof Element)
  const link = path.find((element) => element instanceof HTMLAnchorElement)
  const media = path.find((element) => element instanceof HTMLImageElement || element instanceof HTMLMediaElement)
  const field = path.find((element) => element instanceof HTMLInputElement || element instanceof HTMLTextAreaElement)
  const isText = !!field && !field.readOnly && !field.disabled && field.selectionStart !== null
  const isEditable = isText || path.some((element) => element instanceof HTMLElement && element.isContentEditable)
  const selectionText = field
    ? field.value.slice(field.selectionStart ?? 0, field.selectionEnd ?? 0)
    : String(getSelection() ?? '')
  const isImage = media instanceof HTMLImageElement
  return {
    x: event.clientX,
    y: event.clientY,
    pageURL: location.href,
    frameURL: '',
    linkURL: link?.href ?? '',
    linkText: link?.textContent ?? '',
    srcURL: media?.currentSrc ?? '',
    altText: isImage ? media.alt : '',
    titleText: path.find((element) => element instanceof HTMLElement && element.title)?.getAttribute('title') ?? '',
    mediaType: isImage ? 'image' : media instanceof HTMLVideoElement ? 'video' : media ? 'audio' : 'none',
    hasImageContents: isImage && media.complete && media.naturalWidth > 0,
    isEditable: isEditable,
    selectionText,
    menuSourceType: event.button === 2 ? 'mouse' : 'keyboard',
    editFlags: {
      canUndo: isEditable,
      canRedo: isEditable,
      canCut: isEditable && selectionText !== '',
      canCopy: selectionText !== '',
      canPaste: isEditable,
      canDelete: isEditable && selectionText !== '',
      canSelectAll: true,
      canEditRichly: isEditable && !field,
    },
  }
}
