let typesetter: Promise<typeof import('katex')> | undefined

/** Loaded when the first formula is rendered. */
const loadTypesetter = () =>
  (typesetter ??= Promise.all([import('katex'), import('katex/dist/katex.min.css')]).then(([katex]) => katex))

/** Shows a formula's source until it is typeset. An invalid formula stays as its source in red. */
export async function typesetMath(element: HTMLElement, expression: string, displayMode: boolean): Promise<void> {
  element.dataset['expression'] = expression
  element.textContent = expression
  const { default: katex } = await loadTypesetter()
  // The element may show another formula by now.
  if (element.dataset['expression'] !== expression) return
  katex.render(expression, element, {
    displayMode,
    throwOnError: false,
    errorColor: 'var(--destructive)',
    strict: false,
    maxSize: 30, // in em; keeps large rules and spaces from covering the page
  })
}
