import { useEffect, useState } from 'react'

/** Browsers hide and show their own bars, which are lower than any keyboard. */
const KEYBOARD_MIN_PX = 120
const MAX_SCALE_DIFFERENCE = 0.01

interface KeyboardGeometry {
  /** How much of the page's lower end can't be seen. */
  occludedBottom: number
  viewportHeight: number
}

function readKeyboard(viewport: VisualViewport): KeyboardGeometry | null {
  // Some browsers shrink the window's inner height together with the visual viewport.
  const layoutHeight = document.documentElement.clientHeight
  const isZoomed = Math.abs(viewport.scale - 1) > MAX_SCALE_DIFFERENCE
  if (isZoomed || layoutHeight - viewport.height < KEYBOARD_MIN_PX) return null
  return {
    occludedBottom: Math.max(0, Math.round(layoutHeight - viewport.height - viewport.offsetTop)),
    viewportHeight: Math.round(viewport.height),
  }
}

/** The room that a soft keyboard leaves, or null without one. */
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
