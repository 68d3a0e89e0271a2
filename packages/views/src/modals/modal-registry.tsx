import { useLatest } from '@quorvel/core/lib/use-latest.ts'
import { useState } from 'react'
import { DialogNavigation } from '../navigation/navigation-context.tsx'
import { useModalStore } from './modal-store.ts'
import { type ModalEntry, type ModalId, modals, ProjectFoldersHost, RefusedIssues } from './modals.ts'

interface RetainedModal {
  modal: ModalId
  data: Record<string, unknown> | undefined
  /** Increases with each opening, so that a dialog always mounts fresh. */
  sessionKey: number
  closing: boolean
}

/** The dialog to render, from the store and the currently rendered one. A closing dialog keeps its content until its exit animation ends. */
export function retainModal(
  held: RetainedModal | null,
  modal: ModalId | null,
  data: Record<string, unknown> | undefined,
): RetainedModal | null {
  if (modal === null) return held && !held.closing ? { ...held, closing: true } : held
  if (held && !held.closing && held.modal === modal && held.data === data) return held
  return { modal, data, sessionKey: (held?.sessionKey ?? 0) + 1, closing: false }
}

/** Renders the dialogs that can be opened from anywhere. Mount it once per window. */
export function ModalRegistry() {
  return (
    <DialogNavigation>
      <CurrentModal />
      <ProjectFoldersHost />
      <RefusedIssues />
    </DialogNavigation>
  )
}

function CurrentModal() {
  const { modal, data, close } = useModalStore((state) => state)
  const [held, setHeld] = useState<RetainedModal | null>(null)
  const shown = retainModal(held, modal, data)
  // Updated during render, so that the previous dialog never gets the next one's data.
  if (shown !== held) setHeld(shown)
  const latest = useLatest(shown)
  const entry: ModalEntry | undefined = shown ? modals[shown.modal] : undefined
  if (!shown || !entry) return null

  const { Modal, fixed, withoutData } = entry
  /** A dialog can finish its work after another one has replaced it. It must not close that one. */
  const closeOwn = () => {
    const current = useModalStore.getState()
    const isCurrent = current.modal === shown.modal && current.data === shown.data
    if (isCurrent && latest.current?.sessionKey === shown.sessionKey) close()
  }
  const drop = (isOpen: boolean) => {
    if (isOpen) return
    setHeld((now) => (now?.closing && now.sessionKey === shown.sessionKey ? null : now))
  }
  return (
    <Modal
      key={shown.sessionKey}
      {...fixed}
      open={modal !== null}
      onClose={closeOwn}
      onOpenChangeComplete={drop}
      {...(!withoutData && { data: shown.data })}
    />
  )
}
