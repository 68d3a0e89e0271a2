import { copyText } from '@quorvel/ui/lib/clipboard.ts'
import { useEffect, useState } from 'react'
import { toast } from 'sonner'

const CHECK_MS = 1500

/** Copies a text and shows a toast, also if the clipboard isn't accessible. */
export function useCopyWithToast(copiedText: string, failedText: string) {
  // A counter, so that copying again restarts the time for which the check mark is shown.
  const [copies, setCopies] = useState(0)
  useEffect(() => {
    if (copies === 0) return undefined
    const timer = setTimeout(() => setCopies(0), CHECK_MS)
    return () => clearTimeout(timer)
  }, [copies])
  const copy = async (text: string) => {
    if (!(await copyText(text))) return toast.error(failedText)
    setCopies((count) => count + 1)
    return toast.success(copiedText)
  }
  return { copied: copies > 0, copy }
}
