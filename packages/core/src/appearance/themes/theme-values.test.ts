/*
 * Runs each validator against values it must accept and values that come close but must fail, such
 * as text one character past the limit or parentheses that close before they open.
 */
import { expect, it } from 'vitest'
import { HEX_COLOR, isSafeFontValue, isSafeThemeValue, MODE_SELECTOR } from './theme-values.ts'

it.each([
  {
    check: 'a value',
    test: isSafeThemeValue,
    good: [
      'oklch(0.9 0.17 98)',
      'color-mix(in oklab, var(--x) 35%, transparent)',
      '0 1px 2px rgb(0 0 0 / 10%)',
      'a'.repeat(200),
    ],
    bad: [
      'calc(2 * 4px)',
      'red;',
      'url(x)',
      '-webkit-image-set(x)',
      'URL (x)',
      '',
      'a'.repeat(201),
      'rgb(0 0 0',
      ')(',
      5,
    ],
  },
  {
    check: 'a list of fonts',
    test: isSafeFontValue,
    good: ['Inter, "Noto Sans", sans-serif', 'var(--font-ui), serif', '思源宋体', `"O'Neil"`],
    bad: ["'", `"'"'`, 'a;', 'a\tb', 'var(--Font)', '', 'a'.repeat(301)],
  },
  {
    check: 'a colour',
    test: (value: unknown) => HEX_COLOR.test(String(value)),
    good: ['#abc', '#AABBCC', '#aabbccdd'],
    bad: ['#abcd', 'abc', '#abcg'],
  },
  {
    check: 'the selector of a mode',
    // The pattern is anchored at both ends, so a space before the class or a further selector
    // after it must fail.
    test: (value: unknown) => MODE_SELECTOR.test(String(value)),
    good: ['.theme-dark', ':root.theme-dark', 'html.theme-light'],
    bad: ['html .theme-light', ':root', '.theme-dark .card'],
  },
])('tells $check from what only looks like it', ({ test, good, bad }) => {
  // Comparing the wrongly judged values with an empty list makes a failure print those values.
  expect(good.filter((value) => !test(value))).toEqual([])
  expect(bad.filter((value) => test(value))).toEqual([])
})
