import type { MouseEvent } from 'react'

const controls = 'a, button, input, textarea, [role=button], [data-node-view-wrapper], [contenteditable=true]'

/** Lets people press the space around a text to write in it. Handles the press on the frame around the text. */
export function focusFromFrame(event: MouseEvent, focus: () => void): void {
  const { target, currentTarget } = event
  // React events from menus also arrive here, although they render elsewhere in the page.
  if (event.defaultPrevented || !(target instanceof Element) || !currentTarget.contains(target)) return
  if (target.closest(controls)) return
  event.preventDefault()
  focus()
}
