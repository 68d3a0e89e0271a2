const besides = ['nextElementSibling', 'previousElementSibling'] as const

/** Focuses the link around an element, or else the closest control beside it. Call it before removing an element that has the focus. */
export function focusNearby(element: Element): void {
  const around = element.parentElement?.closest<HTMLElement>('a[href]')
  if (around) return around.focus({ preventScroll: true })
  for (const beside of besides)
    for (let other = element[beside]; other; other = other[beside]) {
      const control = other.querySelector<HTMLElement>('a[href], button:enabled')
      if (control) return control.focus({ preventScroll: true })
    }
}

/** For the `ref` of a row that can be removed by its own button. The focus then moves to the next row. */
export const passFocusOn = (row: HTMLElement | null) => () => {
  if (row?.contains(document.activeElement)) focusNearby(row)
}
