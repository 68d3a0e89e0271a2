/*
 * Checks the style sheet sanitiser with small sheets, each aimed at one spelling or limit. Most
 * cases run through a helper that supplies one valid font and one asset of a wrong type. Accepted
 * sheets are compared as whole text, refused ones by message and line.
 */
import { expect, it } from 'vitest'
import { sanitizeThemeCss, themeCss, THEME_CSS_MAX_LENGTH } from './theme-css.ts'

const font = 'data:font/woff2;base64,AAAA'
/**
 * The path broken.png exists, but its value is no font or image, so it gets the same message as a
 * file that is missing.
 */
const assets = { 'fonts/a.woff2': font, 'broken.png': 'data:text/html;base64,AAAA' }
const passes = (css: string) => sanitizeThemeCss(css, assets)

it.each([
  String.raw`a{b:u\72 l(fonts/a.woff2)}`,
  'a{b:URL(fonts/a.woff2)}',
  'a{b:url( "./fonts/a.woff2" )}',
  "a{b:url('fonts/a\\2e woff2')}",
])('writes the file into %s', (css) => {
  // Escapes, capitals, quotes and a leading ./ all end in one canonical form, a double-quoted data
  // URL.
  expect(passes(css)).toEqual({ ok: true, css: `a{b:url("${font}")}` })
})

it.each([
  '/* @import "x" url(x) */ a { content: "@import url(x)" }',
  '@font-face { font-family: x } @media print { a { filter: url(#grain) } }',
  '[data-url] { width: attr(data-x); top: env(y) }',
])('leaves %s as it is', (css) => {
  expect(passes(css)).toEqual({ ok: true, css })
})

// Messages give function names unescaped and in lower case, but a blocked property keeps its
// spelling, as in Behavior.
it.each([
  ['@IMPORT "x"', '@import is not allowed'],
  ['a{b:image-set("x")}', 'image-set() is not allowed'],
  ['a{b:-Webkit-Image-Set("x")}', '-webkit-image-set() is not allowed'],
  ['a{b:-moz-element(#x)}', '-moz-element() is not allowed'],
  [String.raw`a{b:cr\6fss-fade(x)}`, 'cross-fade() is not allowed'],
  ['a{b:expression(x)}', 'expression() is not allowed'],
  ['a{b:src("x")}', 'src() is not allowed'],
  ['a{Behavior: x}', 'Behavior is not allowed'],
  ['a{b:url (x)}', 'url is not allowed'],
  ['a{b:url(fonts/a b.woff2)}', 'Malformed url()'],
  ['a{b:url("x"', 'Malformed url()'],
  ['a{b:url("")}', 'url("") must point to a file in the theme\'s assets'],
  ['a{b:url(../fonts/a.woff2)}', 'url("../fonts/a.woff2") must point to a file in the theme\'s assets'],
  ['a{b:url(broken.png)}', 'url("broken.png") must point to a file in the theme\'s assets'],
  ['a{b:url(constructor)}', 'url("constructor") must point to a file in the theme\'s assets'],
  [`a{b:url("${font}")}`, `url("${font}") must point to a file in the theme's assets`],
  // The browser reads <!-- as one token, so it does load the URL after it.
  ['a{--x:<!--url(/*)} body{background:url(http://x)} /**/', 'url("/*") must point to a file in the theme\'s assets'],
])('refuses %s', (css, message) => {
  const result = passes(css)
  // A sheet that passes makes this expression false, which fails the comparison too.
  expect(!result.ok && result.problems[0]).toEqual({ line: 1, message })
})

it('reports every problem with its line, counted as editors do', () => {
  expect(passes('a{}\r\n@import "x";\rb{c:"d\n}\f@import "y"')).toEqual({
    ok: false,
    problems: [
      { line: 2, message: '@import is not allowed' },
      { line: 3, message: 'Unterminated string' },
      { line: 5, message: '@import is not allowed' },
    ],
  })
})

it('bounds the sheet before and after its files are written into it', () => {
  // 65,536 repeats of 8 characters fill the limit exactly, and the space exceeds it. The length is
  // checked before scanning, so none of the imports is reported.
  const tooLong = passes('@import '.repeat(THEME_CSS_MAX_LENGTH / 8) + ' ')
  expect(tooLong).toEqual({ ok: false, problems: [{ line: 1, message: 'CSS is larger than 512 KB' }] })
  const large = { 'a.png': `data:image/png;base64,${'A'.repeat(500_000)}` }
  expect(sanitizeThemeCss('a{b:url(a.png)}'.repeat(33), large).ok).toBe(true)
  // Each use adds 500,022 characters. 33 uses stay below 16,777,216 and the 34th passes it. Later
  // uses are not reported again.
  expect(sanitizeThemeCss('a{b:url(a.png)}\n'.repeat(900), large)).toEqual({
    ok: false,
    problems: [{ line: 34, message: "With the theme's assets written into it, the CSS is larger than 16 MB" }],
  })
})

it('gives the page nothing of a sheet that does not pass', () => {
  expect(themeCss({ css: 'a{} @import "x"' })).toBe('')
  expect(themeCss({ css: 'a{b:url(fonts/a.woff2)}', assets })).toBe(`a{b:url("${font}")}`)
})
