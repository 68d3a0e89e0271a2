import { useEffect, useState } from 'react'
import { desktopAPI } from './desktop-bridge.ts'
import { ifComplete } from './if-complete.ts'

const foregroundAPI = () => ifComplete(desktopAPI(), ['getWindowForeground', 'onWindowForegroundChanged'])
const isPageVisible = () => document.visibilityState === 'visible'

/** Whether the person has this window in front of them. In the desktop application it starts as false, until the first answer. */
export function useAppForeground(): boolean {
  const [isForeground, setIsForeground] = useState(() => !foregroundAPI() && isPageVisible())
  useEffect(() => {
    const api = foregroundAPI()
    if (!api) {
      const update = () => setIsForeground(isPageVisible())
      document.addEventListener('visibilitychange', update)
      return () => document.removeEventListener('visibilitychange', update)
    }
    let isAnswerOutdated = false
    const unsubscribe = api.onWindowForegroundChanged((foreground) => {
      isAnswerOutdated = true
      setIsForeground(foreground)
    })
    api.getWindowForeground().then(
      (foreground) => {
        if (!isAnswerOutdated) setIsForeground(foreground)
      },
      () => {}, // the events still tell
    )
    return () => {
      isAnswerOutdated = true
      unsubscribe()
    }
  }, [])
  return isForeground
}
