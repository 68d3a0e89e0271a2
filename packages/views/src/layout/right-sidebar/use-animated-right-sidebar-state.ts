import { UI_MOTION_DURATION } from '@quorvel/ui/lib/motion.ts'
import { useCallback, useEffect, useRef, useState } from 'react'
import type { PanelSize } from 'react-resizable-panels'

/** The length of the open and close animation. */
export const RIGHT_SIDEBAR_PANEL_SETTLE_MS = UI_MOTION_DURATION.standard * 1000 + 50

export const isRightSidebarPanelOpen = ({ inPixels }: Pick<PanelSize, 'inPixels'>): boolean => inPixels > 1

/**
 * State of a page's right sidebar. It animates when toggled by button or shortcut, but not while its edge is dragged.
 */
export function useAnimatedRightSidebarState(initialOpen: boolean) {
  const [open, setOpen] = useState(initialOpen)
  const [visualOpen, setVisualOpen] = useState(initialOpen)
  const [motionEnabled, setMotionEnabled] = useState(false)
  const target = useRef<boolean | null>(null)
  const settling = useRef<ReturnType<typeof setTimeout>>(undefined)
  useEffect(() => () => clearTimeout(settling.current), [])

  const beginToggle = useCallback((next: boolean) => {
    target.current = next
    setMotionEnabled(true)
    setOpen(next)
    setVisualOpen(next)
    clearTimeout(settling.current)
    settling.current = setTimeout(() => {
      target.current = null
      setMotionEnabled(false)
    }, RIGHT_SIDEBAR_PANEL_SETTLE_MS)
  }, [])
  const handleResize = useCallback((size: PanelSize) => {
    if (target.current !== null) return
    setOpen(isRightSidebarPanelOpen(size))
    setVisualOpen(isRightSidebarPanelOpen(size))
  }, [])
  return { open, visualOpen, motionEnabled, beginToggle, handleResize }
}
