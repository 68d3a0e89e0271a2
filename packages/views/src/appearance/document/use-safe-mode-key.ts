import { useThemeSafeMode } from '@quorvel/core/appearance/active-theme.ts'
import { useEffect } from 'react'

export const SAFE_MODE_HOLD_MS = 1000
export const SAFE_MODE_WINDOW_MS = 5000

/**
 * Disables the theme if the user holds Shift right after the window has opened. This helps if a theme makes the
 * application unusable.
 */
export function useSafeModeKey(): void {
  useEffect(() => {
    let hold: ReturnType<typeof setTimeout> | undefined
    const release = () => {
      clearTimeout(hold)
      hold = undefined
    }
    const onKeyDown = ({ key }: KeyboardEvent) => {
      // The timer's id is kept after it has fired. Repeated events of the held key therefore don't start another one.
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
