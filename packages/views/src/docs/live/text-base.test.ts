import { expect, it } from 'vitest'
import { TextBase } from './text-base.ts'

const one = { content: 'One', revision: 1, contentRevision: 1 }
/** An event has announced a newer version, but without its text. */
const announced = { ...one, revision: 3 }
const two = { content: 'Two', revision: 4, contentRevision: 4 }

it.each<[string, string | undefined, (base: TextBase) => void, number | undefined]>([
  ['nothing is known before the page reports a version', 'One', () => {}, undefined],
  ['the text has started with the saved one', 'One', (base) => base.saved(one), 1],
  ['the text of the announced version has not arrived', 'One', (base) => base.saved(announced), 1],
  ['the text has started with an older one', 'One', (base) => base.saved(two), undefined],
  ['the text has not loaded', undefined, (base) => base.saved(one), undefined],
  ['a message includes what was saved before it', 'One', (base) => (base.saved(announced), base.received()), 3],
  ['and nothing that was saved later', 'One', (base) => (base.saved(one), base.received(), base.saved(two)), 1],
])('%s', (_case, seed, happen, revision) => {
  const base = new TextBase(() => seed)
  happen(base)
  expect(base.included?.revision).toBe(revision)
})
