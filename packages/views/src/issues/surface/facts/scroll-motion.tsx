import { holdRereads } from '@quorvel/core/cache/entries.ts'
import { useIsPainted } from '@quorvel/core/lib/use-is-painted.ts'
import { useQueryClient } from '@tanstack/react-query'
import { createContext, startTransition, use, useEffect, useRef, useState, type ReactNode } from 'react'
import { createStore, useStore } from 'zustand'

/**
 * Scrolling counts as finished after this time without a scroll event. Longer than the pause between two steps of a
 * mouse wheel, and shorter than the time that a user needs to click afterwards.
 */
const REST_MS = 250

interface Motion {
  isMoving: boolean
  /** Whether the view is still waiting for its first paint. */
  isArriving: boolean
}

const isAtRest = ({ isMoving, isArriving }: Motion) => !isMoving && !isArriving
const createMotion = (isArriving: boolean) => createStore<Motion>(() => ({ isMoving: false, isArriving }))
const MotionContext = createContext(createMotion(false))

/**
 * Detects scrolling in the view inside it. While the user scrolls, lists are refetched less often after changes by
 * others. Rows show new values at once. New and moved issues appear within seconds, or when scrolling ends.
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
    // Ignore a single scroll event. The page itself causes these, when it reveals an issue or restores the scroll
    // position.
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
 * Returns true while a row or card should render without its interactive controls: if it was mounted during scrolling,
 * until that ends, and in the view's first paint. Most rows leave the viewport again before anybody could use their
 * controls.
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
