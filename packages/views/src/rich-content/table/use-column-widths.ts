import { useCallback, useEffectEvent, useLayoutEffect, useRef, useState, type RefObject } from 'react'
import {
  columnWidthKey,
  measureEdges,
  NO_EDGES,
  overflowWidths,
  readColumnWidths,
  writeColumnWidths,
} from './column-widths.ts'
import type { RichTableModel } from './rich-table-model.ts'

const isSame = (one: readonly number[] | undefined, other: readonly number[] | undefined) =>
  one === other || (one?.length === other?.length && one?.every((width, at) => width === other![at]) === true)

interface ColumnWidths {
  /** If undefined, the browser determines the widths. */
  widths: readonly number[] | undefined
  /** Whether the user has set the widths. */
  isResized: boolean
  /** Sets the widths while dragging, without storing them. */
  preview: (widths: readonly number[]) => void
  /** Sets and stores the widths. Pass undefined to reset them. */
  commit: (widths: readonly number[] | undefined) => void
}

/** Returns the widths that the user has set or, if the table is too wide, widths at which it stays readable. */
export function useColumnWidths(
  model: RichTableModel,
  wrapper: RefObject<HTMLElement | null>,
  table: RefObject<HTMLTableElement | null>,
): ColumnWidths {
  const key = columnWidthKey(model)
  const count = model.headerText.length
  const [chosen, setChosen] = useState(() => readColumnWidths(key, count))
  const [fitted, setFitted] = useState<readonly number[]>()
  const own = chosen?.length === count ? chosen : undefined

  const shown = useRef({ key, count })
  useLayoutEffect(() => {
    const { key: lastKey, count: lastCount } = shown.current
    if (lastKey === key && lastCount === count) return
    shown.current = { key, count }
    const stored = readColumnWidths(key, count)
    // If the header is edited, the key changes. It is still the same table, so it keeps its widths.
    const carried = stored || lastKey === key ? undefined : own
    if (carried) {
      writeColumnWidths(lastKey, undefined)
      writeColumnWidths(key, carried)
    }
    setChosen(stored ?? carried)
  }, [key, count, own])

  const hasOwn = own !== undefined
  const fitToPlace = useEffectEvent((_model: RichTableModel) => {
    const [place, element] = [wrapper.current, table.current]
    if (!place || !element) return undefined
    let measured = 0
    const fit = () => {
      if (place.clientWidth === 0) return
      measured = place.clientWidth
      const next = overflowWidths(element, measured)
      setFitted((last) => (isSame(last, next) ? last : next))
    }
    fit()
    const sizes = new ResizeObserver(() => {
      if (place.clientWidth !== measured) fit()
    })
    sizes.observe(place)
    let isWatching = true
    if (document.fonts.status !== 'loaded') void document.fonts.ready.then(() => isWatching && fit())
    return () => {
      isWatching = false
      sizes.disconnect()
    }
  })
  useLayoutEffect(() => (hasOwn ? undefined : fitToPlace(model)), [hasOwn, model])

  const commit = useCallback(
    (widths: readonly number[] | undefined) => {
      setChosen(widths)
      writeColumnWidths(key, widths)
    },
    [key],
  )
  return {
    widths: own ?? (fitted?.length === count ? fitted : undefined),
    isResized: hasOwn,
    preview: setChosen,
    commit,
  }
}

/** Returns the positions of the columns' resize handles. */
export function useHandleEdges(
  wrapper: RefObject<HTMLElement | null>,
  table: RefObject<HTMLTableElement | null>,
  widths: readonly number[] | undefined,
  model: RichTableModel,
) {
  const [edges, setEdges] = useState(NO_EDGES)
  const watch = useEffectEvent((_widths: readonly number[] | undefined, _model: RichTableModel) => {
    const [place, element] = [wrapper.current, table.current]
    if (!place || !element) return undefined
    const measure = () => {
      const next = measureEdges(place, element)
      setEdges((last) =>
        last.top === next.top && last.headerHeight === next.headerHeight && isSame(last.lefts, next.lefts)
          ? last
          : next,
      )
    }
    measure()
    const sizes = new ResizeObserver(measure)
    sizes.observe(element)
    return () => sizes.disconnect()
  })
  useLayoutEffect(() => watch(widths, model), [widths, model])
  return edges
}
