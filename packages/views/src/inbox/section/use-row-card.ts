import { useHover } from '@quorvel/ui/hooks/use-hover.ts'
import { useEffect, useRef, useState, type PointerEvent } from 'react'

const [OPEN_DELAY_MS, CLOSE_DELAY_MS] = [500, 100]

/**
 * Opens a row's hover card after a delay. Clicking the row closes the card until the pointer has left the row. `isUsed` tells whether the
 * card must be mounted at all.
 */
export function useRowCard(isBlocked: boolean) {
  const [open, setOpen] = useState(false)
  const [isUsed, setUsed] = useState(false)
  const timer = useRef<number>(undefined)
  useEffect(() => () => clearTimeout(timer.current), [])
  const change = (next: boolean, delay: number) => {
    clearTimeout(timer.current)
    timer.current = window.setTimeout(() => {
      setOpen(next)
      if (next) setUsed(true)
    }, delay)
  }
  const dismiss = () => {
    clearTimeout(timer.current)
    setOpen(false)
  }
  const hoverHandlers = useHover(
    ({ pointerType }) => pointerType !== 'touch' && change(true, OPEN_DELAY_MS),
    () => change(false, CLOSE_DELAY_MS),
  )
  const handlers = {
    ...hoverHandlers,
    onPointerDown: ({ target, currentTarget }: PointerEvent<HTMLElement>) => {
      // The card renders in a portal, but React reports its events here as well.
      if (currentTarget.contains(target as Node)) dismiss()
    },
  }
  return { isOpen: open && !isBlocked, isUsed, dismiss, handlers }
}
