const focusable = ':is(a[href], button, input, select, textarea, [contenteditable=true], [tabindex]):not(:disabled)'

/** The controls that Tab reaches, in order. */
export const controlsIn = (element: Element | null | undefined): HTMLElement[] =>
  [...(element?.querySelectorAll<HTMLElement>(focusable) ?? [])].filter(
    (control) => control.tabIndex >= 0 && control.checkVisibility(),
  )
