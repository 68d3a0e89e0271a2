import { expect, it } from 'vitest'
import { type SavedCopy, TextBase } from './text-base.ts'

const one = { content: 'One', revision: 1, contentRevision: 1 }
/** An event has announced a newer version, but without its text. */
const announced = { ...one, revision: 3 }
const two = { content: 'Two', revision: 4, contentRevision: 4 }

it.each<[string, string | undefined, (SavedCopy | 'message')[], number | undefined]>([
  ['nothing is known before the page reports a version', 'One', [], undefined],
  ['the text has started with the saved one', 'One', [one], 1],
  ['the text of the announced version has not arrived', 'One', [announced], 1],
  ['the text has started with an older one', 'One', [two], undefined],
  ['the text has not loaded', undefined, [one], undefined],
  ['a message includes what was saved before it', 'One', [announced, 'message'], 3],
  ['and nothing that was saved later', 'One', [one, 'message', two], 1],
])('%s', (_case, seed, events, revision) => {
  const base = new TextBase(() => seed)
  for (const event of events)
    if (event === 'message') base.received()
    else base.saved(event)
  expect(base.included?.revision).toBe(revision)
})
