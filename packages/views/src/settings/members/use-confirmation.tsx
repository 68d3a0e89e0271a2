import { useT } from '@quorvel/core/lib/use-t.ts'
import { useCallback, useState } from 'react'
import { Confirm } from '../../modals/confirm.tsx'

export interface Confirmation {
  title: string
  description: string
  destructive?: boolean
  actionLabel: string
  /** Performs the action. Must report errors itself. */
  run: () => Promise<void>
}

/** Provides one confirmation dialog for all rows of the tab. */
export function useConfirmation() {
  const { t } = useT('settings')
  const [pending, setPending] = useState<Confirmation>()
  const ask = useCallback((confirmation: Confirmation) => setPending(confirmation), [])
  const dialog = (
    <Confirm
      open={pending !== undefined}
      onOpenChange={() => setPending(undefined)}
      title={pending?.title}
      description={pending?.description}
      cancelLabel={t(($) => $.members.confirm_cancel)}
      confirmLabel={pending?.actionLabel ?? ''}
      destructive={pending?.destructive}
      onConfirm={() => void pending?.run()}
    />
  )
  return { ask, dialog }
}
