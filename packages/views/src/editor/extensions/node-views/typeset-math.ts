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
  const options = {
    displayMode,
    throwOnError: false,
    errorColor: 'var(--destructive)',
    strict: false,
    maxSize: 30, // in em; keeps large rules and spaces from covering the page
  }
  try {
    // Unlike `katex.render`, the browser's HTML parser limits the depth of elements. Thousands of nested ones would crash
    // the page.
    element.innerHTML = katex.renderToString(expression, options)
  } catch (error) {
    // A formula that is nested too deeply for the typesetter's stack stays as its source.
    if (!(error instanceof RangeError)) throw error
  }
}
