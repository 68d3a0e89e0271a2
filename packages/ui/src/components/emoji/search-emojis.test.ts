import emojis from 'emojibase-data/en/data.json'
import { expect, it } from 'vitest'
import { searchEmojis } from './search-emojis.ts'

const all = emojis.map(({ emoji, label, tags = [] }) => ({ emoji, label, tags }))

it.each([
  ['owl', 'owl'], // not "bowl with spoon"
  ['Rocket', 'rocket'], // not "astronaut", which has it as a tag
  ['thumbs', 'thumbs up'],
  ['+1', 'thumbs up'],
  ['check', 'check mark button'], // not "airplane departure", whose tag is "check-in"
  ['octop', 'octopus'],
])('finds for %j first "%s"', (query, label) => expect(searchEmojis(all, query)[0]?.label).toBe(label))

it.each(['', ' ', '?', 'no such emoji'])('finds nothing for %j', (query) =>
  expect(searchEmojis(all, query)).toEqual([]),
)
