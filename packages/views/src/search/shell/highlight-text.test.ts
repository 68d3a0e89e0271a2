/*
 * Pins down how `splitAtMatches` cuts a text: a match at the start or end leaves an empty string
 * beside it, which keeps matches at odd indexes.
 */
import { expect, it } from 'vitest'
import { splitAtMatches } from './highlight-text.tsx'

it.each([
  ['  ', 'Sync stops', ['Sync stops']],
  ['sync', 'Sync stops', ['', 'Sync', ' stops']],
  ['sync stops', 'Sync stops, sync', ['', 'Sync stops', ', ', 'sync', '']],
  ['a  b', 'b a', ['', 'b', ' ', 'a', '']],
  ['c++ [x].', 'c++ in [x]. and cc', ['', 'c++', ' in ', '[x].', ' and cc']],
  ['ferry', 'Sync stops', ['Sync stops']],
])('finds "%s" in "%s"', (query, text, parts) => {
  expect(splitAtMatches(text, query)).toEqual(parts)
})
