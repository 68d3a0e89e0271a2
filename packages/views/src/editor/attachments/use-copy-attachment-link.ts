/*
 * Returns a function that passes an address through `harmlessAddress`, copies the result and hands
 * it to `toastCopied` with translated texts for success and failure.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import { copyText } from '@quorvel/ui/lib/clipboard.ts'
import { harmlessAddress } from '@quorvel/ui/markdown/safe-address.ts'
import { toastCopied } from '../../platform/toast-copied.ts'

export function useCopyAttachmentLink(): (address: string) => Promise<void> {
  const { t } = useT('editor')
  return (address) =>
    toastCopied(
      copyText(harmlessAddress(address)),
      t(($) => $.image.link_copied),
      t(($) => $.image.copy_link_failed),
    )
}
