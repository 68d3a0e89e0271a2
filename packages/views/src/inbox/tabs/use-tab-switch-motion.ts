import type { InboxTab } from '@quorvel/core/inbox/inbox-selection-store.ts'
import { UI_EASE_OUT_CSS } from '@quorvel/ui/lib/motion.ts'
import { useLayoutEffect, useRef, type RefObject } from 'react'

interface Extent {
  width: number
  opacity: number
}
interface Box {
  left: number
  width: number
}

const partsOf = (strip: HTMLElement) => [...strip.querySelectorAll<HTMLElement>('[data-tab-icon], [data-tab-label]')]
const extentOf = (part: HTMLElement): Extent => {
  const { width, opacity } = getComputedStyle(part)
  return { width: Number.parseFloat(width), opacity: Number(opacity) }
}
const boxOf = ({ offsetLeft: left, offsetWidth: width }: HTMLElement): Box => ({ left, width })

/**
 * Animates switching between tabs. The open tab shows its name, while the others only show an icon, so all tabs change their size and
 * position. A switch that interrupts another one continues from the current positions. If `seconds` is 0, the highlight moves without an
 * animation.
 */
export function useTabSwitchMotion(
  list: RefObject<HTMLElement | null>,
  highlight: RefObject<HTMLElement | null>,
  tab: InboxTab,
  enabled: boolean,
  seconds: number,
  setFolding: (tab: InboxTab | null) => void,
): void {
  const rest = useRef<{ tab: InboxTab; extents: Map<HTMLElement, Extent> }>(undefined)
  const running = useRef<Animation[]>([])
  useLayoutEffect(() => {
    const strip = list.current
    const ground = highlight.current
    if (!enabled || !strip || !ground) {
      rest.current = undefined
      return undefined
    }
    const parts = partsOf(strip)
    const before = rest.current
    const isSwitch = before !== undefined && before.tab !== tab && seconds > 0
    // Must be read before the previous animations are cancelled, because their current positions are the start of the new ones.
    const isMidFlight = running.current.length > 0
    const starts = new Map(parts.map((part) => [part, isMidFlight ? extentOf(part) : before?.extents.get(part)]))
    const groundStart = boxOf(ground)
    for (const animation of running.current) animation.cancel()
    running.current = []

    const settle = () => {
      const open = strip.querySelector<HTMLElement>('[aria-selected=true]')
      if (open) {
        const { left, width } = boxOf(open)
        Object.assign(ground.style, { left: `${left}px`, width: `${width}px` })
      }
      rest.current = { tab, extents: new Map(parts.map((part) => [part, extentOf(part)])) }
    }
    settle()
    let isOver = false
    if (isSwitch) {
      setFolding(before.tab)
      const timing = { duration: seconds * 1000, easing: UI_EASE_OUT_CSS }
      const groundEnd = boxOf(ground)
      running.current = parts.flatMap((part) => {
        const [start, end] = [starts.get(part), extentOf(part)]
        return start ? [part.animate([keyframe(start), keyframe(end)], timing)] : []
      })
      running.current.push(ground.animate([pixels(groundStart), pixels(groundEnd)], timing))
      void Promise.all(running.current.map(({ finished }) => finished)).then(
        () => {
          if (isOver) return
          running.current = []
          setFolding(null)
          settle()
        },
        () => {}, // cancelled by the next switch
      )
    } else setFolding(null)

    const sizes = new ResizeObserver(() => {
      if (running.current.length === 0) settle()
    })
    for (const element of [...strip.querySelectorAll('[role=tab]'), ...parts]) sizes.observe(element)
    return () => {
      isOver = true
      sizes.disconnect()
    }
  }, [list, highlight, tab, enabled, seconds, setFolding])
}

const keyframe = ({ width, opacity }: Extent): Keyframe => ({ width: `${width}px`, opacity })
const pixels = ({ left, width }: Box): Keyframe => ({ left: `${left}px`, width: `${width}px` })
