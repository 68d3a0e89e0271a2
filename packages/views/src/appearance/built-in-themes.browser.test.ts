/*
 * Checks that the text and control colours of the built-in themes have enough contrast. Every
 * combination of theme, colour mode and frame choice gets its own test, which loads the real style
 * sheets into an empty iframe. There the colour variables are resolved by the browser, converted
 * to luminance through a canvas, and compared with the minimum for each pair.
 */
import { BUILT_IN_THEMES } from '@quorvel/core/appearance/themes/built-in-themes.ts'
import { FRAME_ANCHORS } from '@quorvel/core/appearance/themes/theme-tokens-css.ts'
import { themeCss } from '@quorvel/core/appearance/themes/theme-css.ts'
import tokens from '@quorvel/ui/tokens.css?raw'
import { expect, it } from 'vitest'

const context = Object.assign(document.createElement('canvas'), { width: 1, height: 1 }).getContext('2d', {
  willReadFrequently: true,
})!

/**
 * The canvas serves as a colour parser: whatever notation the browser returns, the painted pixel
 * gives red, green and blue as bytes. These are made linear and weighted as in the WCAG
 * definition, so black gives 0 and white gives 1.
 */
function luminance(color: string): number {
  context.fillStyle = color
  context.fillRect(0, 0, 1, 1)
  const [r, g, b] = [...context.getImageData(0, 0, 1, 1).data].map((byte) => {
    const channel = byte / 255
    return channel <= 0.04045 ? channel / 12.92 : ((channel + 0.055) / 1.055) ** 2.4
  })
  return 0.2126 * r! + 0.7152 * g! + 0.0722 * b!
}

/**
 * Sorting makes the order of the arguments irrelevant. Black and white give (1 + 0.05) / (0 +
 * 0.05) = 21, and two equal colours give 1.
 */
function contrast(one: string, other: string): number {
  const [dark, light] = [luminance(one), luminance(other)].toSorted((a, b) => a - b)
  return (light! + 0.05) / (dark! + 0.05)
}

/** Pairs of text and background colours with their minimum contrast. */
const onPage = [
  ...['page-canvas', 'surface', 'surface-raised', 'surface-hover', 'surface-selected', 'surface-sunken'].flatMap(
    (ground) => [['foreground', ground, 4.5] as const, ['muted-foreground', ground, 4.5] as const],
  ),
  ['faint-foreground', 'page-canvas', 4.3],
  ['accent-foreground', 'accent', 4.5],
  ['secondary-foreground', 'secondary', 4.5],
  ['muted-foreground', 'muted', 4.5],
  ['primary', 'page-canvas', 4.5],
  ['primary-foreground', 'primary', 4.5],
  ['brand', 'page-canvas', 4.5],
  ['brand', 'brand-wash', 4.5],
  ['brand-foreground', 'brand', 4.5],
  ['destructive', 'page-canvas', 4.5],
  ['success', 'page-canvas', 4.5],
  ['warning', 'page-canvas', 4.5],
  ['input', 'page-canvas', 3],
  ['ring', 'page-canvas', 3],
  ['status-backlog', 'page-canvas', 3],
  ['status-in-progress', 'page-canvas', 3],
  ['priority-none', 'page-canvas', 3],
] as const
/**
 * These pairs are measured inside the app rail, where a theme can give the same variables other
 * values than on the page.
 */
const onFrame = [
  ['foreground', 'app-shell', 4.5],
  ['muted-foreground', 'app-shell', 4.5],
  ['sidebar-accent-foreground', 'sidebar-accent', 4.5],
  ['foreground', 'page-canvas', 4.5],
  ['warning', 'app-shell', 3],
  ['brand', 'app-shell', 3],
] as const

const cases = BUILT_IN_THEMES.flatMap((theme) =>
  (['light', 'dark'] as const).flatMap((mode) => {
    // A theme with three frame choices yields six cases, three for each mode. A theme without such
    // a choice still yields one case for each mode.
    const frames = theme.options?.find(({ id }) => id === 'frame')
    const choices = frames?.type === 'select' ? frames.choices.map(({ value }) => value) : ['']
    return choices.map((frame) => ({ theme, mode, frame }))
  }),
)

it.each(cases)('can be read in the theme $theme.name, $mode $frame', ({ theme, mode, frame }) => {
  // The iframe keeps the theme's rules away from the test page, and the test page's styles away
  // from the measurement.
  const host = document.createElement('iframe')
  document.body.append(host)
  const page = host.contentDocument!
  const view = host.contentWindow!
  page.documentElement.className = `theme-${mode}`
  page.documentElement.setAttribute('data-theme-option-frame', frame)
  for (const css of [tokens, themeCss(theme)]) page.head.appendChild(page.createElement('style')).textContent = css
  const rail = page.body.appendChild(page.createElement('div'))
  rail.setAttribute('data-qv', 'app-rail')
  // If the rail didn't match the selector for frames, the frame pairs would be measured with the
  // page's colours and the test would prove nothing about the frame.
  expect(rail.matches(FRAME_ANCHORS)).toBe(true)

  const weak = [
    ...onPage.map((pair) => [page.body, ...pair] as const),
    ...onFrame.map((pair) => [rail, ...pair] as const),
  ]
    .map(([element, ink, ground, least]) => {
      const colorOf = (name: string) => {
        // The variable is read through the color property of a real element, because the browser
        // then resolves nested variables and functions into a final colour.
        const probe = element.appendChild(page.createElement('i'))
        probe.style.color = `var(--${name})`
        return view.getComputedStyle(probe).color
      }
      const where = element === rail ? 'frame' : 'page'
      return { pair: `${ink} on ${ground} (${where})`, ratio: contrast(colorOf(ink), colorOf(ground)), least }
    })
    .filter(({ ratio, least }) => ratio < least)
    .map(({ pair, ratio }) => `${pair}: ${ratio.toFixed(2)}`)
  // The iframe is removed before the assertion, so that it doesn't remain in the document when the
  // test fails. The assertion lists all weak pairs at once.
  host.remove()
  expect(weak).toEqual([])
})
