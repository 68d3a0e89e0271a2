import { useCopyFeedback } from '@quorvel/ui/hooks/use-copy-feedback.ts'
import { toastCopied } from './toast-copied.ts'

/**
 * Copies text to the clipboard and shows a toast with the result. `copied` is true for a short time afterwards, so that
 * a button can show a check mark.
 */
export function useCopyWithToast(copiedText: string, failedText: string, checkMs?: number) {
  const { copied, copy } = useCopyFeedback(checkMs)
  return { copied, copy: (...args: Parameters<typeof copy>) => toastCopied(copy(...args), copiedText, failedText) }
}
