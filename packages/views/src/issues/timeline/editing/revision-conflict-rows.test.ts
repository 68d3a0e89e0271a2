import { expect, it } from 'vitest'
import { revisionConflictRows } from './revision-conflict-rows.ts'

it('sets changed lines beside what they became', () => {
  const rows = revisionConflictRows('same\nold 1\nold 2\nend', 'same\nnew 1\nnew 2\nnew 3\nend')
  expect(rows.map(({ server, local }) => [server?.text, local?.text, (server ?? local)?.isChanged])).toEqual([
    ['same', 'same', false],
    ['old 1', 'new 1', true],
    ['old 2', 'new 2', true],
    [undefined, 'new 3', true],
    ['end', 'end', false],
  ])
})
