import { revalidate } from '@quorvel/core/appearance/installed/installed-themes-store.ts'
import { sanitizeThemeCss, THEME_CSS_MAX_LENGTH } from '@quorvel/core/appearance/themes/theme-css.ts'
import { themeModeVariables } from '@quorvel/core/appearance/themes/theme-mode-variables.ts'
import { it } from 'vitest'
import { figure, median } from './figure.ts'

function time(work: () => void): number {
  const times = Array.from({ length: 5 }, () => {
    const start = performance.now()
    work()
    return performance.now() - start
  })
  return median(times)
}

const filledWith = (piece: string) => piece.repeat(THEME_CSS_MAX_LENGTH / piece.length)

it('reads the style sheets of themes, also those that were made to be slow', () => {
  for (const [what, css] of [
    ['blanks', filledWith(' ')],
    ['problems', filledWith('url ')],
    ['hyphens', filledWith('-')],
    ['open comments', filledWith('/*/')],
  ] as const) {
    const both = () => {
      sanitizeThemeCss(css)
      themeModeVariables(css)
    }
    figure(`themes: a sheet of ${what} is checked and searched`, time(both), 'ms', 500)
  }
})

it('checks the stored themes again at the start', () => {
  const rule = '.card { color: color-mix(in oklab, var(--brand) 20%, transparent) }\n'
  const themes = Array.from({ length: 4 }, (_, index) => ({
    apiVersion: 1,
    id: `theme-${index}`,
    name: 'Theme',
    css: rule.repeat(3000),
    assets: { 'a.png': `data:image/png;base64,${'A'.repeat(800_000)}` },
  }))
  const stored = JSON.stringify({ themes })
  if (revalidate(JSON.parse(stored)).themes.length < 4) throw new Error('A theme did not pass')
  figure(
    'themes: four of 1 MB are read at the start',
    time(() => void revalidate(JSON.parse(stored))),
    'ms',
    200,
  )
})
