import { expect, it } from 'vitest'
import { knownMessage, normalizeError } from './route-error.ts'

const circular: Record<string, unknown> = {}
circular['self'] = circular

it.each([
  { thrown: new TypeError('no such field'), name: 'TypeError', says: 'no such field' },
  { thrown: new Error(), name: 'Error', says: undefined },
  { thrown: 'plain words', name: 'Error', says: 'plain words' },
  { thrown: { code: 7 }, name: 'Error', says: undefined },
  { thrown: circular, name: 'Error', says: undefined },
])('shows what $thrown says: $says', ({ thrown, name, says }) => {
  const error = normalizeError(thrown)
  expect([error.name, knownMessage(error)]).toEqual([name, says])
})
