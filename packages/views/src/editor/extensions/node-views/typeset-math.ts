let typesetter: Promise<typeof import('katex')> | undefined

/** Loaded when the first formula is rendered. */
const loadTypesetter = () =>
  (typesetter ??= Promise.all([import('katex'), import('katex/dist/katex.min.css')]).then(([katex]) => katex))

/** The browser's HTML parser moves elements that are nested more deeply out of their parents. */
const DEEPEST_ELEMENT = 500

function isTooDeep(html: string): boolean {
  let depth = 0
  for (const [, slash, end] of html.matchAll(/<(\/?)[a-z][^>]*?(\/?)>/g)) {
    if (slash) depth--
    else if (!end && ++depth > DEEPEST_ELEMENT) return true
  }
  return false
}

/** With a few definitions, a short formula can have millions of characters. */
const definition = /\\(?:[egx]?def|let|futurelet|(?:new|renew|provide)command)(?![a-zA-Z])/
const LONGEST_FORMULA = 3000

const LONGEST_STEP_MS = 50
let step: { end: number; isOver: Promise<void> } | undefined

/** Returns the current time slot for typesetting formulas. After each slot, the browser can handle clicks and keys. */
function currentStep() {
  step ??= {
    end: performance.now() + LONGEST_STEP_MS,
    isOver: scheduler.postTask(() => {
      step = undefined
    }),
  }
  return step
}

/** Shows a formula's source until it is typeset. An invalid formula stays as its source in red. */
export async function typesetMath(element: HTMLElement, expression: string, displayMode: boolean): Promise<void> {
  element.dataset['expression'] = expression
  element.textContent = expression
  if (expression.length > LONGEST_FORMULA || definition.test(expression)) return
  const { default: katex } = await loadTypesetter()
  while (performance.now() > currentStep().end) await currentStep().isOver
  // The element may show another formula by now.
  if (element.dataset['expression'] !== expression) return
  const options = {
    displayMode,
    throwOnError: false,
    errorColor: 'var(--destructive)',
    strict: false,
    maxSize: 30, // in em; keeps large rules and spaces from covering the page
  }
  // A deeply nested formula stays as its source. Thousands of nested elements would crash the page.
  try {
    const html = katex.renderToString(expression, options)
    if (isTooDeep(html)) return
    element.innerHTML = html
    // Forces the browser to lay out a long formula now, so that this time counts towards the current slot, too.
    if (html.length > 10_000) element.getBoundingClientRect()
  } catch (error) {
    // The typesetter's own stack was exhausted.
    if (!(error instanceof RangeError)) throw error
  }
}
