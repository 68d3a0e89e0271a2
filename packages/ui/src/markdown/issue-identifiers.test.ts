import { expect, it } from 'vitest'
import { preprocessIssueIdentifiers } from './issue-identifiers.ts'

it('turns identifiers in running text into mentions', () => {
  expect(preprocessIssueIdentifiers('see ABC-123. (A1-2)')).toBe(
    'see [ABC-123](mention://issue/ABC-123). ([A1-2](mention://issue/A1-2))',
  )
})

it.each([
  'ABC-123.txt',
  'FOO-1/bar',
  'a/FOO-1',
  '.FOO-1',
  'xFOO-1',
  'FOO-1a',
  'eng-42',
  '`ABC-1`',
  '[ABC-1](https://x.y)',
  '<img alt="ABC-1">',
  'https://x.y/ABC-1',
])('leaves %s plain', (text) => expect(preprocessIssueIdentifiers(text)).toBe(text))

it('reads a very long run of capital letters quickly', () => {
  const started = performance.now()
  preprocessIssueIdentifiers('A1'.repeat(50_000))
  expect(performance.now() - started).toBeLessThan(1000)
})
