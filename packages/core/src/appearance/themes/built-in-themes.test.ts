/*
 * Checks the CSS generated from variable tables and the built-in themes that are made from it.
 */
import { expect, it } from 'vitest'
import { builtInTheme, findBuiltInTheme } from './built-in-themes.ts'
import { FRAME_ANCHORS, themeTokensCss } from './theme-tokens-css.ts'

it('writes a table of variables in the short form and in the one for people', () => {
  const theme = { tokens: { light: { a: '1px', b: 'red' }, dark: {} }, frame: { dark: { c: 'blue' } } }
  // The empty dark table produces no rule of its own; only the dark frame does.
  expect(themeTokensCss(theme)).toBe(
    `.theme-light { --a: 1px; --b: red; }\n.theme-dark ${FRAME_ANCHORS} { --c: blue; }`,
  )
  expect(themeTokensCss({ tokens: theme.tokens }, { readable: true })).toBe(
    '.theme-light {\n  --a: 1px;\n  --b: red;\n}',
  )
})

it('has the client’s own look as a theme without rules, and Pop', () => {
  expect(findBuiltInTheme('default')?.css).toBe('')
  // Ids are matched exactly, including case.
  expect(findBuiltInTheme('Pop')).toBeUndefined()
  const { css } = findBuiltInTheme('pop')!
  expect(
    css
      .split('\n\n')[0]!
      .split('\n')
      .map((line) => line.slice(0, line.indexOf(' {'))),
  ).toEqual(['.theme-light', '.theme-dark', `.theme-dark ${FRAME_ANCHORS}`])
  // A missing variable value or an object put into the template would show up as this text.
  expect(css).not.toMatch(/undefined|\[object/)
  expect(builtInTheme({ id: 'x', name: 'X', tokens: { light: {}, dark: {} }, css: 'a {}' }).css).toBe('a {}')
})
