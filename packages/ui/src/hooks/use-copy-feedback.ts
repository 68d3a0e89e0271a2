import { useCallback, useEffect, useRef, useState } from 'react'
import { copyText } from '../lib/clipboard.ts'

const CHECK_DURATION = 2000

/** For copy buttons: `copied` is true for two seconds after a successful copy. A failed copy shows nothing. */
export function useCopyFeedback(): { copied: boolean; copy: (text: string) => Promise<void> } {
  const [copied, setCopied] = useState(false)
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined)
  const isMounted = useRef(false)
  useEffect(() => {
    isMounted.current = true
    return () => {
      isMounted.current = false
      clearTimeout(timer.current)
    }
  }, [])
  const copy = useCallback(async (text: string) => {
    if (!(await copyText(text)) || !isMounted.current) return
    setCopied(true)
    clearTimeout(timer.current)
    timer.current = setTimeout(() => setCopied(false), CHECK_DURATION)
  }, [])
  return { copied, copy }
}
