import { useCallback, useRef, useState } from 'react'
import { copyText } from '../lib/clipboard.ts'

const COPY_FEEDBACK_DURATION_MS = 2000

interface CopyFeedback {
  /** True for a moment after each successful copy. */
  copied: boolean
  /** Copies a text. Callers that copy more than plain text do so themselves and pass the promise. Resolves to whether it succeeded. */
  copy: (copying: string | Promise<boolean>) => Promise<boolean>
}

/**
 * Copies text to the clipboard. `copied` is true for a short time afterwards, so that a button can show a check mark.
 */
export function useCopyFeedback(durationMs = COPY_FEEDBACK_DURATION_MS): CopyFeedback {
  const [copied, setCopied] = useState(false)
  // Keeps running while the page is hidden. Otherwise the check mark would stay after a visit to another tab.
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined)
  const copy = useCallback(
    async (copying: string | Promise<boolean>) => {
      const isCopied = await (typeof copying === 'string' ? copyText(copying) : copying)
      if (isCopied) {
        setCopied(true)
        clearTimeout(timer.current)
        timer.current = setTimeout(() => setCopied(false), durationMs)
      }
      return isCopied
    },
    [durationMs],
  )
  return { copied, copy }
}
