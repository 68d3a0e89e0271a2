import { expect, it } from 'vitest'
import { collectTextMatches } from './text-matches.ts'

const found = (html: string, query: string) => {
  const root = document.createElement('div')
  root.innerHTML = html
  return collectTextMatches(root, query, root.querySelector('#skipped')).map(({ node, start, end }) =>
    node.data.slice(start, end),
  )
}

it.each([
  { query: 'bul', html: 'İstanbul', matches: ['bul'] },
  { query: 'i̇s', html: 'Über İstanbul', matches: ['İs'] },
  { query: 'AA', html: 'aaaAa', matches: ['aa', 'aA'] },
  { query: 'one two', html: 'one <b>two</b> one two', matches: ['one two'] },
  {
    query: 'x',
    html: 'x<i data-find-ignore>x</i><style>x</style><p id="skipped">x</p><textarea>x</textarea>x',
    matches: ['x', 'x'],
  },
  { query: '', html: 'x', matches: [] },
])('finds "$query" in $html', ({ query, html, matches }) => expect(found(html, query)).toEqual(matches))
