import { useCallback, useEffect, useEffectEvent, useMemo, useRef, useState } from 'react'
import type { Space } from '../space-for-path.ts'

/** Long enough to ignore a pointer that only crosses the rail. */
const PEEK_OPEN_DELAY_MS = 150
/** Long enough to move the pointer from the rail to the preview. */
const PEEK_CLOSE_DELAY_MS = 250

/** The hover preview of a collapsed panel. It closes on every navigation. */
export function useSpacePeek(address: string) {
  const [peekSpace, setPeekSpace] = useState<Space | null>(null)
  const timers = useRef<{ open?: number; close?: number }>({})
  const isShowing = peekSpace !== null

  const stop = useCallback((...which: ('open' | 'close')[]) => {
    for (const name of which) clearTimeout(timers.current[name])
  }, [])
  const closePeek = useCallback(() => {
    stop('open', 'close')
    setPeekSpace(null)
  }, [stop])
  const arriveAt = useEffectEvent((_address: string) => closePeek())
  useEffect(() => arriveAt(address), [address])
  useEffect(() => () => stop('open', 'close'), [stop])

  return useMemo(
    () => ({
      peekSpace,
      requestPeek: (space: Space) => {
        stop('open', 'close')
        if (isShowing) setPeekSpace(space)
        else timers.current.open = window.setTimeout(() => setPeekSpace(space), PEEK_OPEN_DELAY_MS)
      },
      holdPeek: () => stop('close'),
      releasePeek: () => {
        stop('open', 'close')
        timers.current.close = window.setTimeout(() => setPeekSpace(null), PEEK_CLOSE_DELAY_MS)
      },
      closePeek,
    }),
    [peekSpace, isShowing, stop, closePeek],
  )
}
