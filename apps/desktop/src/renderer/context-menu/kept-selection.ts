/** The focus and selection at the time of a right-click. An open menu takes both away, but its commands need them. */
export interface KeptSelection {
  focus: HTMLElement | null
  ranges: Range[]
}

export function keepSelection(): KeptSelection {
  const { activeElement } = document
  const selection = document.getSelection()
  return {
    focus: activeElement instanceof HTMLElement && activeElement !== document.body ? activeElement : null,
    ranges: Array.from({ length: selection?.rangeCount ?? 0 }, (_, at) => selection!.getRangeAt(at).cloneRange()),
  }
}

export function restoreSelection({ focus, ranges }: KeptSelection): void {
  // Text fields keep their own selection when they lose focus.
  if (focus instanceof HTMLInputElement || focus instanceof HTMLTextAreaElement) return
  const selection = document.getSelection()
  const isWhole = ranges.every(
    ({ startContainer, endContainer }) => startContainer.isConnected && endContainer.isConnected,
  )
  if (!selection || ranges.length === 0 || !isWhole) return
  selection.removeAllRanges()
  for (const range of ranges) selection.addRange(range)
}
