import type { Plugin } from 'vite'

/** A `:has()` with its argument, in which parentheses are nested up to two levels deep. */
const has = /:has\((?:[^()]|\((?:[^()]|\([^()]*\))*\))*\)/g
const anyElementBelow = /:has\(\)[^,]*[\s>+~]\*/

/** Returns the selectors that match any element below a `:has()`. */
export function slowSelectors(css: string): string[] {
  const plain = css.replace(/\/\*[^]*?\*\//g, '').replace(/\\./g, 'x')
  const parents: string[] = []
  const found: string[] = []
  let from = 0
  for (const { 0: sign, index } of plain.matchAll(/[{};]/g)) {
    if (sign === '{') {
      parents.push(plain.slice(from, index).trim())
      const selector = parents.filter((parent) => !parent.startsWith('@')).join(' ')
      if (anyElementBelow.test(selector.replace(has, ':has()'))) found.push(selector)
    }
    if (sign === '}') parents.pop()
    from = index + 1
  }
  return found
}

/**
 * Fails the build on rules such as `.row:has(:focus) *`. With a single one, the browser restyles all elements around
 * each one that is added or removed, on every page.
 */
export function refuseSlowStyles(): Plugin {
  return {
    name: 'refuse-slow-styles',
    apply: 'build',
    generateBundle(_, bundle) {
      for (const file of Object.values(bundle)) {
        if (file.type !== 'asset' || !file.fileName.endsWith('.css')) continue
        const [selector] = slowSelectors(String(file.source))
        if (selector)
          this.error(
            `This rule matches any element below a :has(), which slows down every page. Let it end in a class, for example with a "group-has-" variant:\n${selector}`,
          )
      }
    },
  }
}
