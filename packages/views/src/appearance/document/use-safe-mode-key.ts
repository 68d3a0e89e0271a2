import { useThemeSafeMode } from '@quorvel/core/appearance/active-theme.ts'
import { useEffect } from 'react'

export const SAFE_MODE_HOLD_MS = 1000
export const SAFE_MODE_WINDOW_MS = 5000

/** Holding Shift right after the window opens turns the theme off, should it have made the application unusable. */
export function useSafeModeKey(): void {
  useEffect(() => {
    let hold: ReturnType<typeof setTimeout> | undefined
    const release = () => {
      clearTimeout(hold)
      hold = undefined
    }
    const onKeyDown = ({ key }: KeyboardEvent) => {
      // The timer's id stays after it has run, so the key's own repeat can't start another.
      if (key === 'Shift') hold ??= setTimeout(useThemeSafeMode.getState().enter, SAFE_MODE_HOLD_MS)
    }
    const onKeyUp = ({ key }: KeyboardEvent) => {
      if (key === 'Shift') release()
    }
    const stopListening = () => window.removeEventListener('keydown', onKeyDown)
    window.addEventListener('keydown', onKeyDown)
    window.addEventListener('keyup', onKeyUp)
    const startWindow = setTimeout(stopListening, SAFE_MODE_WINDOW_MS)
    return () => {
      clearTimeout(startWindow)
      release()
      stopListening()
      window.removeEventListener('keyup', onKeyUp)
    }
  }, [])
}
