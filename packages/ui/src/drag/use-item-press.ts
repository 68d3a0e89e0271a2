import { useEffect, useRef, type PointerEvent as ReactPointerEvent } from 'react'
import { pressedItem } from './marks.ts'
import { awaitDrag, keepPress, swallowClick } from './press.ts'

/** Starts a drag. Returns a function that stops it, for example on unmount. */
type StartDrag = (item: HTMLElement, press: PointerEvent, moved: PointerEvent, area: HTMLElement) => () => void

/** Returns the pointer listener for an area with draggable items. `start` is called when a press becomes a drag. */
export function useItemPress(start: StartDrag): (event: ReactPointerEvent<HTMLElement>) => void {
  const stop = useRef(() => {})
  useEffect(() => () => stop.current(), [])
  return ({ nativeEvent: press, currentTarget: area }) => {
    const item = press.button === 0 && press.isPrimary && pressedItem(area, press.target!)
    if (!item) return
    keepPress()
    stop.current = awaitDrag(press, (moved) => {
      swallowClick()
      stop.current = start(item, press, moved, area)
    })
  }
}
