import { useEffect } from 'react'
import { desktopAPI } from './desktop-bridge.ts'

/** Hides the system's window buttons while the calling screen is shown. `enabled` false leaves them alone. */
export function useImmersiveMode(enabled = true): void {
  useEffect(() => {
    if (!enabled) return undefined
    void desktopAPI()?.setImmersiveMode?.(true)
    return () => void desktopAPI()?.setImmersiveMode?.(false)
  }, [enabled])
}
