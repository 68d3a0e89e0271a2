import { expect, it } from 'vitest'
import { mountEditor } from '../testing/mount-editor.ts'
import { typeText } from '../testing/type-into.ts'

it.each([
  ['prose', `"It's $5 -- or less..."`, '“It’s $5 — or less…”'],
  ['code, only behind it', '`npm i --save "a"` -> b', '`npm i --save "a"` → b'],
  ['a formula, only behind it', "$f'(x) != x^2$ isn't", "$f'(x) != x^2$ isn’t"],
  ['comparisons, which are no highlight', 'a == 1 && b == 2 -- ==c==', 'a == 1 && b == 2 — ==c=='],
  ['an address, only behind it', 'https://x.y/a--b/1x2 -- c', 'https://x.y/a--b/1x2 — c'],
])('sets the signs of print in %s', (_, typed, written) => {
  const { editor, markdown } = mountEditor('')
  typeText(editor, typed)
  expect(markdown()).toBe(written)
})
