import type { CollectionColumn } from './collection-types.ts'

const EDGE = 4
const SLOT = 16
const MENU = 24
const GAP = 12
const PAD = 8
const PRIMARY_MIN = 200
const DEFAULT_WIDTH = 120

export interface ColumnTracks {
  /** The value of `grid-template-columns`, including the empty edges. */
  wide: string
  narrow: string
  /** The minimum width, below which the list scrolls horizontally. */
  minWidth: number
}

/** Leaves out the hidden columns. The first column is always visible. */
export const shownColumns = <Row>(
  columns: readonly CollectionColumn<Row>[],
  hidden: readonly string[] = [],
): readonly CollectionColumn<Row>[] =>
  columns.filter(({ hideable, key }, index) => index === 0 || !hideable || !hidden.includes(key))

/** Column widths shared by all rows of a list. */
export function columnTracks<Row>(
  columns: readonly CollectionColumn<Row>[],
  { hasSelection, hasMenu }: { hasSelection: boolean; hasMenu: boolean },
): ColumnTracks {
  const [primary, ...others] = columns
  const menu = hasMenu ? [MENU] : []
  const widths = (list: readonly CollectionColumn<Row>[]) => list.map(({ width = DEFAULT_WIDTH }) => width)
  const first = primary?.width ?? PRIMARY_MIN
  const before = hasSelection ? [EDGE, SLOT] : [EDGE]
  const after = [...widths(others), ...menu, EDGE]
  const px = (tracks: number[]) => tracks.map((width) => `${width}px`)
  const fixed = [...before, first, ...after]
  return {
    wide: [...px(before), `minmax(${first}px, 1fr)`, ...px(after)].join(' '),
    narrow: [
      ...px([EDGE]),
      'minmax(0px, 1fr)',
      ...px([...widths(others.filter(({ core }) => core)), ...menu, EDGE]),
    ].join(' '),
    minWidth: 2 * PAD + GAP * (fixed.length - 1) + fixed.reduce((sum, width) => sum + width, 0),
  }
}
