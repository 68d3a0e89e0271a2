import { holdRereads } from '@quorvel/core/cache/entries.ts'
import { useIsPainted } from '@quorvel/core/lib/use-is-painted.ts'
import { useQueryClient } from '@tanstack/react-query'
import { createContext, startTransition, use, useEffect, useRef, useState, type ReactNode } from 'react'
import { createStore, useStore } from 'zustand'

/** Longer than from one notch of a turning wheel to the next, shorter than from the last one to a click. */
const REST_MS = 250

interface Motion {
  isMoving: boolean
  /** The view has not been painted yet. */
  isArriving: boolean
}

const isAtRest = ({ isMoving, isArriving }: Motion) => !isMoving && !isArriving
const createMotion = (isArriving: boolean) => createStore<Motion>(() => ({ isMoving: false, isArriving }))
const MotionContext = createContext(createMotion(false))

/**
 * Knows whether somebody is scrolling through the view inside it. Meanwhile its lists are seldom read again for what others change: rows
 * take such changes where they stand, and find their new places within seconds, or once the view rests.
 */
export function ScrollMotion({ children }: { children: ReactNode }) {
  const client = useQueryClient()
  const [motion] = useState(() => createMotion(true))
  const isPainted = useIsPainted()
  useEffect(() => motion.setState({ isArriving: !isPainted }), [motion, isPainted])
  const isMoving = useStore(motion, (state) => state.isMoving)
  useEffect(() => (isMoving ? holdRereads(client) : undefined), [client, isMoving])

  const untilRest = useRef<number>(undefined)
  useEffect(() => () => clearTimeout(untilRest.current), [])
  const onScroll = () => {
    // One step alone is no motion: the page makes those itself, to show an issue or to come back to a place.
    if (untilRest.current !== undefined && !isMoving) motion.setState({ isMoving: true })
    clearTimeout(untilRest.current)
    untilRest.current = window.setTimeout(() => {
      untilRest.current = undefined
      motion.setState({ isMoving: false })
    }, REST_MS)
  }
  return (
    <MotionContext value={motion}>
      <div className="contents" onScrollCapture={onScroll}>
        {children}
      </div>
    </MotionContext>
  )
}

/**
 * True for a row or a card that came in with a scroll, until the view rests. Most of these leave again before anybody could use them,
 * so they look the same and do without their controls. So do those of a view's first picture, until that is painted.
 */
export function useControlsDeferred(): boolean {
  const motion = use(MotionContext)
  const [controlsDeferred, setDeferred] = useState(() => !isAtRest(motion.getState()))
  useEffect(() => {
    if (!controlsDeferred) return undefined
    const follow = () => {
      if (isAtRest(motion.getState())) startTransition(() => setDeferred(false))
    }
    follow()
    return motion.subscribe(follow)
  }, [motion, controlsDeferred])
  return controlsDeferred
}
