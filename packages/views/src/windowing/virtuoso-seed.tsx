import { Fragment, type ReactNode } from 'react'

export interface VirtuosoSeedProps<Item> {
  items: readonly Item[]
  /** The functions that the virtual list gets as well, so that a row stays the same when that takes over. */
  itemContent: (index: number, item: Item) => ReactNode
  computeItemKey: (index: number, item: Item) => string
  /** How many rows are drawn. */
  count?: number
  /** Of one row: pixels, or a length as a style sheet has it. Gives the rows that are not drawn their room. */
  estimatedItemHeight?: number | string
}

export const SEED_COUNT = 30

/**
 * The first rows of a virtual list, drawn as they are. The list can't begin before its scroll element is there, and the frame until then
 * would be empty. Afterwards draw the `Virtuoso` with `initialItemCount` and `defaultItemHeight` of the same size.
 */
export function VirtuosoSeed<Item>({
  items,
  itemContent,
  computeItemKey,
  count = SEED_COUNT,
  estimatedItemHeight,
}: VirtuosoSeedProps<Item>) {
  const rest = items.length - count
  return (
    <>
      {items.slice(0, count).map((item, index) => (
        <Fragment key={computeItemKey(index, item)}>{itemContent(index, item)}</Fragment>
      ))}
      {estimatedItemHeight !== undefined && rest > 0 && (
        <div aria-hidden style={{ height: heightOf(rest, estimatedItemHeight) }} />
      )}
    </>
  )
}

const heightOf = (rows: number, each: number | string) =>
  typeof each === 'number' ? rows * each : `calc(${rows} * ${each})`
