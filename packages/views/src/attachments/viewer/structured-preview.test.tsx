/*
 * Checks the parser and the tree for structured files. The parser's tests compare results
 * directly, including error messages and very large integers. The last test renders the tree in a
 * browser and clicks through it, and each of its steps relies on the state that the previous
 * clicks left behind.
 */
import english from '@quorvel/core/locales/en.ts'
import { I18nProvider } from '@quorvel/core/i18n/i18n-provider.tsx'
import { expect, it } from 'vitest'
import { render } from 'vitest-browser-react'
import { parseStructured, previewOf, type StructuredValue } from './structured-data.ts'
import { StructuredTree } from './structured-tree.tsx'

// 9007199254740993 is 2^53 + 1, the smallest positive integer that a double can't hold. The 1e400
// next to it makes sure that a large number with an exponent doesn't break the parsing.
it.each([
  ['json', '{"id": 9007199254740993, "n": 1e400, "s": "9007199254740993"}', '9007199254740993'],
  ['yaml', 'id: 9007199254740993', '9007199254740993'],
  ['jsonl', '{"id": 1}\r\n\r\n{"id": -9007199254740993}', '-9007199254740993'],
] as const)('keeps whole numbers of %s as they are written', (format, text, number) => {
  const result = parseStructured(text, format)
  const value = result.ok ? result.value : undefined
  // `flat` lets the array from JSON Lines and the single object from the other formats be read in
  // the same way.
  const ids = [value].flat().map((item) => String((item as { id: unknown }).id))
  expect(ids.at(-1)).toBe(number)
})

it.each([
  ['jsonl', '{"a":1}\n\n{"a":', /^Line 3: ./],
  ['json', '{a}', /./],
  ['yaml', 'a: 1\n---\nb: [', /./],
  ['yaml', `a: &a [1]\n${'b: &b [*a,*a,*a]\n'.repeat(2)}`, /./],
] as const)('tells what is wrong with %s %j', (format, text, message) => {
  const result = parseStructured(text, format)
  expect(result.ok ? '' : result.message).toMatch(message)
})

it.each([
  ['jsonl', '\n \n', []],
  ['yaml', '', null],
  ['yaml', 'a: 1.5\n---\n- b', [{ a: 1.5 }, ['b']]],
] as const)('reads %s %j', (format, text, value) => {
  expect(parseStructured(text, format)).toEqual({ ok: true, value })
})

it('sums a closed container up in one line', () => {
  expect(previewOf({ a: 1, 'b c': [], d: {} })).toBe('{ a: 1, "b c": […], d: {…} }')
  expect(previewOf(['x'.repeat(200), 2])).toBe(`["${'x'.repeat(200)}", …]`)
})

it('opens small parts at first, and long lists page by page', async () => {
  const value: StructuredValue = {
    small: { inner: { deep: 1 } },
    list: Array.from({ length: 250 }, (_, at) => at),
    none: [],
  }
  const { getByRole, container } = await render(
    <I18nProvider locale="en" resources={{ en: english }}>
      <StructuredTree value={value} />
    </I18nProvider>,
  )
  const states = () =>
    Array.from(container.querySelectorAll('button[aria-expanded]'), (button) => button.getAttribute('aria-expanded'))
  // The buttons are `small`, `inner` and `list`, in this order. `inner` is closed because it is
  // below the top level, and `list` because it has too many entries. `none` is empty, so it has no
  // button.
  expect(states()).toEqual(['true', 'false', 'false'])
  expect(container.textContent).toContain('none: []')
  await getByRole('button', { name: /^list/ }).click()
  await getByRole('button', { name: 'Show 150 more' }).click()
  await getByRole('button', { name: 'Show 50 more' }).click()
  expect(getByRole('button', { name: /^Show/ }).elements()).toEqual([])
  // Closing the list unmounts its entries, so it starts again with the first 100 when it is
  // reopened.
  await getByRole('button', { name: /^list/ }).click()
  await getByRole('button', { name: /^list/ }).click()
  await expect.element(getByRole('button', { name: 'Show 150 more' })).toBeVisible()
})
