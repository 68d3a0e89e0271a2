import { useCopyFeedback } from '@quorvel/ui/hooks/use-copy-feedback.ts'
import { toastCopied } from './toast-copied.ts'

/** For copy buttons that show both a check mark and a toast. */
export function useCopyWithToast(copiedText: string, failedText: string, checkMs?: number) {
  const { copied, copy } = useCopyFeedback(checkMs)
  return { copied, copy: (text: string) => toastCopied(copy(text), copiedText, failedText) }
}
