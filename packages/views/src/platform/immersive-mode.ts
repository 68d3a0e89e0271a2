import { useEffect } from 'react'
import { desktopAPI } from './desktop-bridge.ts'

/** Hides the system's window buttons while the component is mounted and `enabled` is true. */
export function useImmersiveMode(enabled = true): void {
  useEffect(() => {
    if (!enabled) return undefined
    void desktopAPI()?.setImmersiveMode?.(true)
    return () => void desktopAPI()?.setImmersiveMode?.(false)
  }, [enabled])
}
