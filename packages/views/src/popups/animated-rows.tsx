import { useLayoutEffect, useRef, useState, type HTMLAttributes, type ReactNode } from 'react'
import type { Presence } from './use-presence.ts'

interface ShownRow<Item> {
  key: string
  item: Item
  presence: Presence
}

/** Adds the removed items behind their former neighbours. Returns `shown` when nothing has changed. */
function withLeavingRows<Item>(
  shown: readonly ShownRow<Item>[],
  items: readonly Item[],
  keyOf: (item: Item) => string,
): readonly ShownRow<Item>[] {
  const held = new Map(shown.map((row) => [row.key, row]))
  const next = items.map((item): ShownRow<Item> => {
    const key = keyOf(item)
    const row = held.get(key)
    if (!row || row.presence === 'leaving') return { key, item, presence: 'entering' }
    return row.item === item ? row : { ...row, item }
  })
  const current = new Set(next.map(({ key }) => key))
  shown.forEach((row, index) => {
    if (current.has(row.key)) return
    const neighbour = shown[index - 1]?.key
    const place = next.findIndex(({ key }) => key === neighbour) + 1
    next.splice(place, 0, row.presence === 'leaving' ? row : { ...row, presence: 'leaving' })
  })
  return next.length === shown.length && next.every((row, index) => row === shown[index]) ? shown : next
}

interface AnimatedRowsProps<Item> {
  items: readonly Item[]
  keyOf: (item: Item) => string
  as?: 'div' | 'li'
  /** Styles both animations by `data-presence`. Rows that are there at first don't enter. */
  rowClass: string
  rowProps?: (item: Item, isLeaving: boolean) => HTMLAttributes<HTMLElement> & { [mark: `data-${string}`]: string }
  children: (item: Item) => ReactNode
}

/** Rows of a short list that animate in and out. A removed row stays mounted, but out of reach, until its animation has ended. */
export function AnimatedRows<Item>({ items, keyOf, as, rowClass, rowProps, children }: AnimatedRowsProps<Item>) {
  const [held, setHeld] = useState<readonly ShownRow<Item>[]>(() =>
    items.map((item) => ({ key: keyOf(item), item, presence: 'present' })),
  )
  const shown = withLeavingRows(held, items, keyOf)
  if (shown !== held) setHeld(shown)
  const settle = (settledKey: string) =>
    setHeld((rows) =>
      rows.flatMap((row) => {
        if (row.key !== settledKey || row.presence === 'present') return row
        return row.presence === 'leaving' ? [] : { ...row, presence: 'present' as const }
      }),
    )
  return shown.map(({ key, item, presence }) => (
    <AnimatedRow
      key={key}
      as={as}
      presence={presence}
      onSettled={() => settle(key)}
      className={rowClass}
      {...rowProps?.(item, presence === 'leaving')}
    >
      {children(item)}
    </AnimatedRow>
  ))
}

interface AnimatedRowProps extends HTMLAttributes<HTMLElement> {
  as?: 'div' | 'li' | undefined
  presence: Presence
  onSettled: () => void
}

function AnimatedRow({ as: Part = 'div', presence, onSettled, ...props }: AnimatedRowProps) {
  const ref = useRef<HTMLDivElement & HTMLLIElement>(null)
  const settled = useRef(onSettled)
  useLayoutEffect(() => {
    settled.current = onSettled
  })
  useLayoutEffect(() => {
    if (presence === 'present') return undefined
    let isCurrent = true
    // `getAnimations` flushes the styles, which starts their transitions.
    const motions = ref.current?.getAnimations().map(({ finished }) => finished) ?? []
    void Promise.allSettled(motions).then(() => {
      if (isCurrent) settled.current()
    })
    return () => {
      isCurrent = false
    }
  }, [presence])
  const isLeaving = presence === 'leaving'
  return <Part ref={ref} data-presence={presence} inert={isLeaving} aria-hidden={isLeaving || undefined} {...props} />
}
