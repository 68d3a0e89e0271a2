import { useEffect, useState } from 'react'

/** The minimum height in pixels of an on-screen keyboard. Smaller changes are caused by the browser's own toolbars. */
const KEYBOARD_MIN_PX = 120
const MAX_SCALE_DIFFERENCE = 0.01

interface KeyboardGeometry {
  /** The height in pixels of the hidden area at the bottom of the page. */
  occludedBottom: number
  viewportHeight: number
}

function readKeyboard(viewport: VisualViewport): KeyboardGeometry | null {
  // `clientHeight` is used instead of `innerHeight`, because some browsers also reduce the latter when the keyboard
  // opens.
  const layoutHeight = document.documentElement.clientHeight
  const isZoomed = Math.abs(viewport.scale - 1) > MAX_SCALE_DIFFERENCE
  if (isZoomed || layoutHeight - viewport.height < KEYBOARD_MIN_PX) return null
  return {
    occludedBottom: Math.max(0, Math.round(layoutHeight - viewport.height - viewport.offsetTop)),
    viewportHeight: Math.round(viewport.height),
  }
}

/** Returns the size of the visible area while an on-screen keyboard is open, and null otherwise. */
export function useVisualViewportKeyboard(): KeyboardGeometry | null {
  const [keyboard, setKeyboard] = useState<KeyboardGeometry | null>(null)
  useEffect(() => {
    const viewport = window.visualViewport
    if (!viewport) return undefined
    const update = () =>
      setKeyboard((held) => {
        const next = readKeyboard(viewport)
        const isSame = held?.occludedBottom === next?.occludedBottom && held?.viewportHeight === next?.viewportHeight
        return isSame ? held : next
      })
    update()
    viewport.addEventListener('resize', update)
    viewport.addEventListener('scroll', update)
    return () => {
      viewport.removeEventListener('resize', update)
      viewport.removeEventListener('scroll', update)
    }
  }, [])
  return keyboard
}
