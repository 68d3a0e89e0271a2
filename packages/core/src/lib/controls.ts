const focusable = 'a[href], button:enabled, input:enabled, select, textarea, [contenteditable=true], [tabindex]'

/** The controls that Tab reaches, in order. */
export const controlsIn = (element: Element | null | undefined): HTMLElement[] =>
  [...(element?.querySelectorAll<HTMLElement>(focusable) ?? [])].filter(
    (control) => control.tabIndex >= 0 && control.checkVisibility(),
  )
