import { expect, it } from 'vitest'
import { normalizeUrl } from './normalize-url.ts'

it.each([
  [' team.example ', 'https://team.example'],
  ['//team.example/a', 'https://team.example/a'],
  ['/acme/issues', '/acme/issues'],
  ['ada@team.example', 'mailto:ada@team.example'],
  ['ada@@team.example', 'https://ada@@team.example'],
  ['slack://channel/1', 'slack://channel/1'],
  ['localhost:3000', 'localhost:3000'],
  ['JavaScript:alert(1)', ''],
  ['java\tscript:alert(1)', ''],
  ['data:text/html,a', ''],
  ['  ', ''],
])('takes %j for %j', (entry, address) => {
  expect(normalizeUrl(entry)).toBe(address)
})
