import { expect, it } from 'vitest'
import { sanitizeThemeCss } from './theme-css.ts'

const fragments = [
  ['url(', 'u\\72 l(', 'URL(', '\\75rl(', 'src(', 'image-set(', 'x(', '--url(', '-url(', '1url(', '#url(', '@url('],
  ['/*', '*/', '<!--', '-->', '<!-', '"', "'", '\\', '\\"', "\\'", '\\)', '\n', '\r\n', '\f', ' ', ';', ':', ','],
  ['{', '}', '(', ')', '[', ']', 'a', '--x:', '-', '--', '@media', '@x', '#x', '&', '!', 'unicode-range:u+', 'u+'],
  ['\0', '×', '·', 'é', '\u200c', '\ufeff', '\ud800', '\\0', '\\d800 '],
].flat()

/** A seeded generator, so that failures are reproducible. */
function createRandom(seed: number): () => number {
  let state = seed
  return () => {
    state = (Math.imul(state, 1664525) + 1013904223) >>> 0
    return state / 2 ** 32
  }
}

it('lets no sheet pass in which the browser sees an address', () => {
  const frame = document.createElement('iframe')
  document.body.append(frame)
  const page = frame.contentDocument!
  const style = page.head.appendChild(page.createElement('style'))
  const seesAddress = (css: string) => {
    style.textContent = css
    const isImport = [...style.sheet!.cssRules].some((rule) => 'href' in rule)
    return isImport || frame.contentWindow!.getComputedStyle(page.body).backgroundImage !== 'none'
  }

  const random = createRandom(7)
  const pick = () => fragments[Math.floor(random() * fragments.length)]!
  const mix = (most: number) => Array.from({ length: Math.floor(random() * most) }, pick).join('')
  const passed: string[] = []
  let loading = 0
  // Each pair puts the start of a comment or string inside url(…), where CSS ignores it. A filter that takes it for a
  // real comment or string would skip the rule that follows, and let its image load.
  const hiding = [
    ['/*)}', '/**/'],
    ['")}', '"'],
    ["')}", "'"],
    ['}', ''],
  ] as const
  for (let round = 0; round < 30_000; round++) {
    const [open, close] = hiding[round % hiding.length]!
    const css = `a{--x:${mix(4)}url(${open} ${mix(3)} body{background-image:${mix(2)}url(/nowhere)} ${mix(3)}${close}`
    const isLoading = seesAddress(css)
    if (isLoading) loading++
    if (isLoading && sanitizeThemeCss(css).ok) passed.push(css)
  }
  frame.remove()
  expect(passed).toEqual([])
  expect(loading).toBeGreaterThan(1000)
})
