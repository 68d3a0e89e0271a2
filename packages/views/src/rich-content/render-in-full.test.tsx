import { ApiClient, setApiInstance } from '@quorvel/core/api/client.ts'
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
  return container.querySelector<HTMLElement>('.written-content')!
}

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
])('shows %s', async (_, text) => {
  const shown = await show(`# Title\n\n${text}`)
  await expect.poll(() => shown.innerText).toContain('hidden')
  expect(shown.querySelector('script, style, small, iframe, img')).toBeNull()
})

it('shows signs that can be read like letters', async () => {
  expect((await show('[//]: # (🅗🅘🅓🅓🅔🅝)')).innerText).toContain('🅗🅘🅓🅓🅔🅝')
})

it('shows invisible characters as codes', async () => {
  expect((await show('a \u{E0073}\n\n`b\u202E`')).innerText).toMatch(/\\udb40\\udc73\s+b\\u202e/)
})

it('shows characters that are written as codes', async () => {
  const shown = await show('a &#xE0073;&#8203;b <b>&#xE0073;</b>')
  expect(shown.innerText.trim()).toBe(String.raw`a &#xE0073;\u200bb <b>&#xE0073;</b>`)
})

it('shows the language of code without hovering', async () => {
  const shown = await show('```Then.send.all\na\n```')
  const labels = Array.from(shown.querySelectorAll('p, span')).filter((label) => label.textContent === 'Then.send.all')
  expect(labels.some((label) => label.checkVisibility({ opacityProperty: true }))).toBe(true)
})

it('renders what people write in skills', async () => {
  const shown = await show(`# Title & more

Use **b**old, \`a && b\`, [a guide](https://example.com/guide_(1)?a=b&c=%20d "") and https://example.com &lt;here&gt; for UTF-8. \\*

- [x] done
1. one<br>two

<example>
User: hi
</example>

| a | b |
| :- | -: |
| c \\| d | |

\`\`\`html
<b>e &amp; f</b>
\`\`\`

See [^1].

[^1]: The note`)
  expect(shown.querySelector('h1')?.textContent).toBe('Title & more')
  expect(shown.textContent).toContain('<example>\nUser: hi\n</example>')
  expect(shown.querySelector('pre')?.textContent).toBe('<b>e &amp; f</b>')
})
