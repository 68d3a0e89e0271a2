/*
 * Checks in a browser how theme variables become plain values for embedded documents, which values
 * are accepted, and when the theme's version goes up. The tests share one style sheet with a small
 * light and a small dark theme, and switch between them through classes on the root or on a host
 * element. It has to be a real browser, because the expected values are computed styles.
 */
import { afterEach, beforeEach, expect, it } from 'vitest'
import { renderHook } from 'vitest-browser-react'
import { useThemeVersion } from './use-theme-version.ts'
import { isPlainEmbedValue, readEmbedTheme } from './embed-theme.ts'

const root = document.documentElement
const sheet = document.createElement('style')
sheet.textContent = `
  .theme-light { color-scheme: light; --background: #fff; --foreground: rgb(1, 2, 3); --canvas: rgb(9, 9, 9) }
  .theme-dark { color-scheme: dark; --background: #000; --foreground: rgb(4, 5, 6) }
  :root { --radius: 0.5rem; --radius-lg: calc(var(--radius) + 2px); --font-code: 'Some Mono', monospace }
`
beforeEach(() => {
  document.head.append(sheet)
  root.className = 'theme-light'
})
// The root and the body outlive a test, so a class or style left on them would change the values
// that the next test reads.
afterEach(() => {
  sheet.remove()
  root.removeAttribute('class')
  document.body.removeAttribute('style')
})

it('reads plain values where an element stands, and leaves nothing behind', () => {
  const host = document.createElement('div')
  document.body.append(host)
  const { tokens, colorScheme } = readEmbedTheme(host)
  expect(colorScheme).toBe('light')
  // The values are computed, not copied: with the usual root font size of 16px, `--radius-lg` is
  // 0.5 × 16 + 2 = 10px. `--font-mono` gets its value from `--font-code`.
  expect(tokens).toMatchObject({
    '--color-scheme': 'light',
    '--background': 'rgb(255, 255, 255)',
    '--foreground': 'rgb(1, 2, 3)',
    '--radius-lg': '10px',
    '--font-mono': '"Some Mono", monospace',
  })
  expect(tokens).not.toHaveProperty('--brand')
  expect(host.childElementCount).toBe(0)
  expect(readEmbedTheme(host, { background: '--canvas' }).tokens['--background']).toBe('rgb(9, 9, 9)')
  // The given name replaces `--background` entirely. If it isn't defined, the token is omitted,
  // although the sheet does declare `--background`.
  expect(readEmbedTheme(host, { background: '--nothing' }).tokens).not.toHaveProperty('--background')

  // The host's own class is closer than the `theme-light` of the root, so it decides.
  host.className = 'theme-dark'
  expect(readEmbedTheme(host)).toMatchObject({ colorScheme: 'dark', tokens: { '--foreground': 'rgb(4, 5, 6)' } })
  host.remove()
  expect(readEmbedTheme(null)).toEqual({ tokens: {}, colorScheme: 'light' })
})

// `var` and `image-set` consist of permitted characters and fail because of the function name. The
// semicolon and the angle brackets fail because of the characters, and the empty text because at
// least one character is required.
it.each([
  ['oklch(0.5 0.1 264 / 0.5)', true],
  ['color(srgb 0.1 0.2 0.3)', true],
  ['"Noto Sans CJK", 苹方, sans-serif', true],
  ['var(--x)', false],
  ['URL(https://elsewhere.example)', false],
  ['image-set("a.png" 1x)', false],
  ['red; background: blue', false],
  ['"</style>"', false],
  ['', false],
])('takes over the value %s: %s', (value, isPlain) => {
  expect(isPlainEmbedValue(value)).toBe(isPlain)
})

it('counts changes of the theme, and not what else happens to the page', async () => {
  const { result, unmount } = await renderHook(useThemeVersion)
  expect(result.current).toBe(0)
  document.body.style.overflow = 'hidden'
  document.body.classList.add('is-resizing')
  // Waits for a frame, so that a wrongly counted change would have had time to show up.
  await new Promise(requestAnimationFrame)
  expect(result.current).toBe(0)
  root.className = 'theme-dark'
  await expect.poll(() => result.current).toBe(1)
  // Each hook counts from its own start. The next change therefore gives 2 for the first and 1 for
  // the later one.
  const later = await renderHook(useThemeVersion)
  expect(later.result.current).toBe(0)
  root.style.setProperty('--radius', '0px')
  await expect.poll(() => [result.current, later.result.current]).toEqual([2, 1])
  // `afterEach` resets neither the root's inline style nor this class of the body.
  root.removeAttribute('style')
  document.body.classList.remove('is-resizing')
  await unmount()
})
