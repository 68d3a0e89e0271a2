import { Fragment, type ReactNode } from 'react'

export interface VirtuosoSeedProps<Item> {
  items: readonly Item[]
  /** The same render functions as the `Virtuoso`, so that rows don't change when it takes over. */
  itemContent: (index: number, item: Item) => ReactNode
  computeItemKey: (index: number, item: Item) => string
  /** The number of rendered rows. */
  count?: number
  /** The height of one row in pixels or as a CSS length. Reserves space for the rows that are not rendered. */
  estimatedItemHeight?: number | string
}

const SEED_COUNT = 30

/**
 * The first rows of a virtual list, rendered statically. A `Virtuoso` can't mount before its scroll element exists, which would leave the
 * first frame empty. Then render the `Virtuoso` with the same `initialItemCount` and `defaultItemHeight`.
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
