import { copyText } from '@quorvel/ui/lib/clipboard.ts'
import { useEffect, useState } from 'react'
import { toast } from 'sonner'

const CHECK_MS = 1500

/** For copy buttons that also tell when the clipboard refused. */
export function useCopyWithToast(copiedText: string, failedText: string) {
  // Counts, so that a second copy starts the time again.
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
