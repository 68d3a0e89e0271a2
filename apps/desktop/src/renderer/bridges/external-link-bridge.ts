import { useT } from '@quorvel/core/lib/use-t.ts'
import { OPEN_EXTERNAL_FAILED } from '@quorvel/views/platform/open-external.ts'
import { useEffect, useEffectEvent } from 'react'
import { toast } from 'sonner'

/** Tells the user when the system could not open a link in the browser. */
export function ExternalLinkBridge(): null {
  const { t } = useT('common')
  const showFailure = useEffectEvent(() => void toast.error(t(($) => $.failures.browser)))
  useEffect(() => {
    const hear = () => showFailure()
    window.addEventListener(OPEN_EXTERNAL_FAILED, hear)
    return () => window.removeEventListener(OPEN_EXTERNAL_FAILED, hear)
  }, [])
  return null
}
