import { expect, it } from 'vitest'
import { mountEditor } from '../testing/mount-editor.ts'

it('displays words in the order in which they are copied', () => {
  const { editor, element } = mountEditor('')
  editor.commands.insertContent({ type: 'text', text: '\u202Efirst second' })
  const words = element.querySelector('p')!.lastChild as Text
  const leftOf = (word: string) => {
    const range = new Range()
    range.setStart(words, words.data.indexOf(word))
    range.setEnd(words, words.data.indexOf(word) + word.length)
    return range.getBoundingClientRect().left
  }
  expect(leftOf('first')).toBeLessThan(leftOf('second'))
})
