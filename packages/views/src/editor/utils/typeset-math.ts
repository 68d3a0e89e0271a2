let typesetter: Promise<typeof import('katex')> | undefined

/** Loaded with the first formula that anybody sees. */
const loadTypesetter = () =>
  (typesetter ??= Promise.all([import('katex'), import('katex/dist/katex.min.css')]).then(([katex]) => katex))

/** Shows a formula as it is written, then typeset. What can't be typeset stays as it is written, in red. */
export async function typesetMath(element: HTMLElement, expression: string, displayMode: boolean): Promise<void> {
  element.dataset['expression'] = expression
  element.textContent = expression
  const { default: katex } = await loadTypesetter()
  // Another formula may have taken its place meanwhile.
  if (element.dataset['expression'] !== expression) return
  katex.render(expression, element, {
    displayMode,
    throwOnError: false,
    errorColor: 'var(--destructive)',
    strict: false,
    maxSize: 30, // in em: a rule or a space in a formula must not cover the page
  })
}
