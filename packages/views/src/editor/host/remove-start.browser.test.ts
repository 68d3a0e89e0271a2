import { expect, it } from 'vitest'
import { preprocessMarkdown } from '../schema/preprocess-markdown.ts'
import { mountEditor } from '../testing/mount-editor.ts'
import { pressKey, typeText } from '../testing/type-into.ts'
import { removeStart } from './remove-start.ts'

it.each([
  ['URLs', ['See https://x.yz/a_b, www.x.yz, ann@x.yz and [this](https://x.yz)']],
  ['a list and empty lines', ['- One', 'Enter', 'Two', 'Enter', 'Enter', 'Enter', '**Three** ']],
  ['code', ['```js ', 'let a', 'Enter', 'Enter', 'let b']],
])('keeps only what was typed after a sent text with %s', (_, steps) => {
  const { editor, markdown } = mountEditor('')
  for (const step of steps) {
    if (step === 'Enter') pressKey(editor, step)
    else typeText(editor, step)
  }
  const sent = markdown()
  typeText(editor, ' More')
  removeStart(editor, preprocessMarkdown(sent, { cdnDomain: '' }))
  expect(editor.getText().trim()).toBe('More')
})
