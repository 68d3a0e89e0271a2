import type { CollectionGroup } from './collection-types.ts'

export const ROW_HEIGHT = 36
export const HEADER_HEIGHT = 36
export const GROUP_HEIGHT = 50

/** A list flattened into headings and rows. */
export interface CollectionItems<Row> {
  rows: readonly Row[]
  ids: readonly string[]
  /** The index of each row, by row id. */
  indexOf: ReadonlyMap<string, number>
  /** Each item is a heading or a row index. */
  items: readonly (CollectionGroup<Row> | number)[]
  /** Returns the index in `items` of the row with this index. */
  itemOfRow: (index: number) => number
  /** The offset of each item in pixels, followed by the total height. */
  starts: Float64Array
}

export function collectionItems<Row>(
  rows: readonly Row[],
  groups: readonly CollectionGroup<Row>[] | undefined,
  getRowId: (row: Row) => string,
): CollectionItems<Row> {
  const all = groups ? groups.flatMap((group) => group.rows) : rows
  const ids = all.map(getRowId)
  const items: (CollectionGroup<Row> | number)[] = []
  const positions = new Int32Array(all.length)
  let next = 0
  const add = (count: number) => {
    for (const end = next + count; next < end; next += 1) {
      positions[next] = items.length
      items.push(next)
    }
  }
  if (groups) {
    for (const group of groups) {
      items.push(group)
      add(group.rows.length)
    }
  } else add(all.length)

  const starts = new Float64Array(items.length + 1)
  for (const [index, item] of items.entries())
    starts[index + 1] = starts[index]! + (typeof item === 'number' ? ROW_HEIGHT : GROUP_HEIGHT)
  return {
    rows: all,
    ids,
    indexOf: new Map(ids.map((id, index) => [id, index])),
    items,
    itemOfRow: (index) => positions[index] ?? 0,
    starts,
  }
}
