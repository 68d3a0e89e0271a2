import { useUnstoredDrafts } from '@quorvel/core/drafts/shared-draft-store.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useEffect } from 'react'
import { toast } from 'sonner'

/** Warns while unsent texts can't be stored, because closing the window would delete them. */
export function FullStorageNotice(): null {
  const { t } = useT('common')
  const isFull = useUnstoredDrafts((drafts) => Object.values(drafts).includes(true))
  useEffect(() => {
    if (!isFull) return undefined
    const id = toast.warning(
      t(($) => $.failures.storage_full),
      { duration: Infinity, closeButton: true },
    )
    return () => void toast.dismiss(id)
  }, [isFull, t])
  return null
}
