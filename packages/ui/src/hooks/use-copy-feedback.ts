import { useCallback, useRef, useState } from 'react'
import { copyText } from '../lib/clipboard.ts'

const COPY_FEEDBACK_DURATION_MS = 2000

interface CopyFeedback {
  /** True for a moment after each successful copy. */
  copied: boolean
  /** Resolves to true if the text was copied, and to false otherwise. `write` copies more than plain text. */
  copy: (text: string, write?: typeof copyText) => Promise<boolean>
}

/**
 * Copies text to the clipboard. `copied` is true for a short time afterwards, so that a button can show a check mark.
 */
export function useCopyFeedback(durationMs = COPY_FEEDBACK_DURATION_MS): CopyFeedback {
  const [copied, setCopied] = useState(false)
  // Keeps running while the page is hidden. Otherwise the check mark would stay after a visit to another tab.
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined)
  const copy = useCallback(
    async (text: string, write = copyText) => {
      const isCopied = await write(text)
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
