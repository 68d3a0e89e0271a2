import { useEffect, useState } from 'react'
import { desktopAPI } from './desktop-bridge.ts'
import { ifComplete } from './if-complete.ts'

const foregroundAPI = () => ifComplete(desktopAPI(), ['getWindowForeground', 'onWindowForegroundChanged'])
const isPageVisible = () => document.visibilityState === 'visible'

/** The last known state, so that a page that opens doesn't render again for the response. */
let isInForeground = false

/** Whether this window is in the foreground. In the desktop application it is false until the first response. */
export function useAppForeground(): boolean {
  const [isForeground, setIsForeground] = useState(() => (foregroundAPI() ? isInForeground : isPageVisible()))
  useEffect(() => {
    const api = foregroundAPI()
    if (!api) {
      const update = () => setIsForeground(isPageVisible())
      document.addEventListener('visibilitychange', update)
      return () => document.removeEventListener('visibilitychange', update)
    }
    let isAnswerOutdated = false
    const update = (foreground: boolean) => {
      isInForeground = foreground
      setIsForeground(foreground)
    }
    const unsubscribe = api.onWindowForegroundChanged((foreground) => {
      isAnswerOutdated = true
      update(foreground)
    })
    api.getWindowForeground().then(
      (foreground) => {
        if (!isAnswerOutdated) update(foreground)
      },
      () => {}, // later events still report the state
    )
    return () => {
      isAnswerOutdated = true
      unsubscribe()
    }
  }, [])
  return isForeground
}
