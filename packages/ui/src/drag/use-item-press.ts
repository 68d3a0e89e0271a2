import { useEffect, useRef, type PointerEvent as ReactPointerEvent } from 'react'
import { pressedItem } from './marks.ts'
import { awaitDrag, keepPress, swallowClick } from './press.ts'

/** Answers how to end the drag when the page goes away. */
type StartDrag = (item: HTMLElement, press: PointerEvent, moved: PointerEvent, area: HTMLElement) => () => void

/** The listener for an area whose marked items can be dragged: `start` takes over once a press has moved far enough. */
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
