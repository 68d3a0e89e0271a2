import { UI_MOTION_DURATION } from '@quorvel/ui/lib/motion.ts'
import { useCallback, useEffect, useRef, useState } from 'react'
import type { PanelSize } from 'react-resizable-panels'

/** By then a panel that was opened or closed by a button stands still. */
export const RIGHT_SIDEBAR_PANEL_SETTLE_MS = UI_MOTION_DURATION.standard * 1000 + 50

export const isRightSidebarPanelOpen = ({ inPixels }: Pick<PanelSize, 'inPixels'>): boolean => inPixels > 1

/** The page's right sidebar: it moves when it is opened by a button or a key, and follows a dragged edge as it is. */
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
