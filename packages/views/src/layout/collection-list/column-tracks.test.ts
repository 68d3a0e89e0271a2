import { expect, it } from 'vitest'
import type { CollectionColumn } from './collection-types.ts'
import { columnTracks, shownColumns } from './column-tracks.ts'

const cell = () => null
const columns: CollectionColumn<unknown>[] = [
  { key: 'name', hideable: true, cell },
  { key: 'runtime', width: 132, core: true, cell },
  { key: 'runs', width: 132, hideable: true, cell },
  { key: 'owner', width: 48, cell },
]

it('gives all rows the same tracks, and fewer in a narrow list', () => {
  expect(columnTracks(columns, { hasSelection: true, hasMenu: true })).toEqual({
    wide: '4px 16px minmax(200px, 1fr) 132px 132px 48px 24px 4px',
    narrow: '4px minmax(0px, 1fr) 132px 24px 4px',
    minWidth: 660,
  })
})

it('hides what may be hidden, and never the first column', () => {
  expect(shownColumns(columns, ['name', 'runs', 'owner']).map(({ key }) => key)).toEqual(['name', 'runtime', 'owner'])
})
