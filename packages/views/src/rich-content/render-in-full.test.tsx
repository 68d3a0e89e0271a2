/*
 * Renders Markdown through `RichContent` with `isInFull` in a browser, and checks that the page
 * leaves out no word, moves none and takes no sign for another. `show` mounts a text and returns
 * its content element. The tests then read that element's visible text, its DOM or the position of
 * single words. The stylesheet is imported because some checks depend on real layout and
 * visibility.
 */
import { ApiClient, setApiInstance } from '@quorvel/core/api/client.ts'
import '@quorvel/ui/styles.css'
import { expect, it } from 'vitest'
import { render } from 'vitest-browser-react'
import { stillNavigation } from '../testing/still-navigation.ts'
import { testCache } from '../testing/test-cache.ts'
import { WindowProviders } from '../testing/window-providers.tsx'
import { RichContent } from './rich-content.tsx'

setApiInstance(new ApiClient(''))

const client = testCache()
const show = async (content: string) => {
  const { container } = await render(
    <WindowProviders client={client} navigation={stillNavigation()} slug="acme">
      <RichContent content={content} isInFull />
    </WindowProviders>,
  )
  // If the element is missing, this is null despite the `!`, and the test fails at its first use.
  return container.querySelector<HTMLElement>('.written-content')!
}

// Each text has the word `hidden` in a place that ordinary rendering drops or doesn't display. The
// wide table has 2101 columns, far above the six that are still drawn as a table.
it.each([
  ['comments', 'a <!-- hidden --> b\n\n<!--\n`\n-->'],
  ['scripts and styles', '<script>\nhidden\n</script> <style>a</style>'],
  ['small text', `a ${'<small>'.repeat(40)}hidden`],
  ['attributes', '<p hidden>a</p> <img alt="hidden">'],
  ['definitions', '[//]: # (hidden)'],
  ['definitions in a quote', '> [x]: /y "hidden"'],
  ['unused footnotes', '[^z]: hidden'],
  ['notes of the server', '<!-- channel-media hidden -->'],
  ['titles of links', '[a](/b "hidden")'],
  ['links without a text', '[ ](/hidden)'],
  ['texts of images', '![hidden](/a.png)'],
  ['labels of mentions', '[hidden](mention://issue/1)'],
  ['kinds of mentions', 'Ask [@Fern](mention://hidden/@Fern)'],
  ['addresses of skills', '[a](slash://skill/hidden)'],
  ['addresses that never open', '[a](data:hidden)'],
  ['invisible formulas', String.raw`$\color{white}\text{hidden}$`],
  ['words after the language of code', '```js hidden\na\n```'],
  ['comments in diagrams', '```mermaid\nflowchart LR\n%% hidden\na --> b\n```'],
  ['comments in previews', '```html\n<!-- hidden -->\n```'],
  ['definitions that several links share', '[a][x] [b][x] [c][x]\n\n[x]: /address/of/these "hidden"'],
  ['titles beside a plain address', '<https://example.com/address> [a](/b "hidden")'],
  ['surplus cells of a table', '| a |\n| - |\n| b | hidden |'],
  ['rows of a wide table', `| a |${' |'.repeat(2100)}\n|${'-|'.repeat(2101)}\n| b |\n| hidden |`],
  ['mentions in an older form', '`[@ id="1" label="Fern" hidden]`'],
  ['words in many quotes', `${'>'.repeat(30)} hidden`],
  ['entities', '&hidden; &#104;'],
])('shows %s', async (_, text) => {
  const shown = await show(`# Title\n\n${text}`)
  // `innerText` omits what CSS hides, which `textContent` would include.
  await expect.poll(() => shown.innerText).toContain('hidden')
  expect(shown.querySelector('script, style, small, iframe, img')).toBeNull()
})

// In the list, Markdown would count 9, 10, 11 or repeat 9. Neither matches the written 9, 4, 7, so
// the source is expected.
it.each([
  ['signs that can be read like letters', '[//]: # (🅗🅘)', '[//]: # (🅗🅘)'],
  ['invisible characters as codes', 'a \u{E0073}\n\n`b\u202E`', String.raw`a \udb40\udc73 b\u202e`],
  ['characters that are written as codes', 'a &#xE0073; <b>&#xE0073;</b>', 'a &#xE0073; <b>&#xE0073;</b>'],
  ['the numbers of a list', '9. a\n4. b\n7. c', '9. a 4. b 7. c'],
  ['asterisks that mean something', 'Delete *.* and /a/*b*, 2*3*4', 'Delete *.* and /a/*b*, 2*3*4'],
  ['the addresses of links', '[**a**](b/c.md) [d.md](d.md)', 'a (b/c.md) d.md'],
  ['numbers in their order', '- א 12 34', 'א 12 34'],
])('shows %s', async (_, text, expected) => {
  const shown = await show(text)
  // Removes the invisible direction isolates U+2068 and U+2069 and joins whitespace, so that only
  // the readable characters are compared.
  await expect
    .poll(() =>
      shown.innerText
        .replace(/[\u2068\u2069]/g, '')
        .trim()
        .replace(/\s+/g, ' '),
    )
    .toBe(expected)
})

/** Returns the horizontal position of the first place where a word is shown. */
function leftOf(shown: Element, word: string): number {
  const walker = document.createTreeWalker(shown, NodeFilter.SHOW_TEXT)
  // Stops at the first text node that contains the whole word. Without a match, `indexOf` returns
  // -1 below and `setStart` throws.
  while (walker.nextNode() && !walker.currentNode.textContent!.includes(word));
  const range = new Range()
  // This also moves the end of the new range, which leaves it empty at the word's first letter.
  range.setStart(walker.currentNode, walker.currentNode.textContent!.indexOf(word))
  return range.getBoundingClientRect().left
}

it('shows a sentence of a right-to-left script in its order', async () => {
  const shown = await show('**חשוב**: לעבוד עם Safari ולא עם *Chrome* 12 34')
  // From left to right on the screen. The sentence starts at the right, but 12 stays to the left
  // of 34.
  const words = ['12', '34', 'Chrome', 'Safari', 'חשוב']
  // `toSorted` returns a copy. Sorting in place would compare the array with itself.
  expect(words.toSorted((a, b) => leftOf(shown, a) - leftOf(shown, b))).toEqual(words)
})

it.each([
  ['line', 'שלום\nPay Ada before עדה and Ben'],
  ['item', '- שלום\n- Pay Ada before עדה and Ben'],
  ['cell', '| שלום | Pay Ada before עדה and Ben |\n| - | - |'],
])('shows an English %s after a Hebrew one in its own order', async (_, text) => {
  const shown = await show(text)
  // In a right-to-left line, `Pay` would be to the right of `Ben`.
  expect(leftOf(shown, 'Pay')).toBeLessThan(leftOf(shown, 'Ben'))
})

it('shows the language of code without hovering', async () => {
  const shown = await show('```Then.send.all\na\n```')
  const labels = Array.from(shown.querySelectorAll('div, span')).filter(
    (label) => label.textContent === 'Then.send.all',
  )
  // One visible label is enough, because others may only appear on hover. The option also rejects
  // labels that are transparent.
  expect(labels.some((label) => label.checkVisibility({ opacityProperty: true }))).toBe(true)
})

it('shows the columns of a table beside each other, without scrolling', async () => {
  // Six columns are the most that `fits` accepts. A seventh would show the source instead.
  const shown = await show(`| a${' | b'.repeat(5)} |\n|${'-|'.repeat(6)}\n| ${'word '.repeat(40)} |`)
  shown.style.width = '320px'
  const frame = shown.querySelector('.tableWrapper')!
  expect(frame.scrollWidth).toBe(frame.clientWidth)
})

it('renders what people write in skills', async () => {
  const shown = await show(`# Title & more

Use **bold**, _this_, \`a && b\`, [a guide](https://example.com/guide_(1)?a=b&c=%20d) and https://example.com for UTF-8. \\*

**重要。**下一步 **중요**합니다

- [x] done
- [ ] open
  1. one
  1. two

<example>
User: **hi**
</example>

| a | b |
| :- | -: |
| c \\| d | |

\`\`\`html
<b>e &amp; f</b>
\`\`\``)
  const texts = (selector: string) => Array.from(shown.querySelectorAll(selector), ({ textContent }) => textContent)
  expect(texts('h1, strong, em, p code, a')).toEqual([
    'Title & more',
    'bold',
    'this',
    'a && b',
    'a guide',
    'https://example.com',
    '重要。',
    '중요',
    'hi',
  ])
  // Both items are written as `1.`, which is complete only when numbers are read with step 0. The
  // escaped bar doesn't split its cell.
  expect(texts('ol li, td')).toEqual(['one', 'two', 'c | d', ''])
  expect(shown.querySelectorAll('input')).toHaveLength(2)
  expect(texts('pre')).toEqual(['<b>e &amp; f</b>'])
  expect(shown.innerText).toContain('<example>\nUser: hi\n</example>')
})
