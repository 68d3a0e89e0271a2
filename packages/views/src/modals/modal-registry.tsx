import { useState } from 'react'
import { useModalStore } from './modal-store.ts'
import { modals, type ModalId } from './modals.ts'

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

/** Renders the window's current dialog. Mount it once per window. */
export function ModalRegistry() {
  const { modal, data, close } = useModalStore((state) => state)
  const [held, setHeld] = useState<RetainedModal | null>(null)
  const shown = retainModal(held, modal, data)
  // Updated during render, so that the previous dialog never gets the next one's data.
  if (shown !== held) setHeld(shown)
  if (!shown) return null

  const { Modal, fixed, withoutData }: (typeof modals)[ModalId] & { fixed?: object; withoutData?: true } =
    modals[shown.modal]
  const drop = (isOpen: boolean) => {
    if (isOpen) return
    setHeld((now) => (now?.closing && now.sessionKey === shown.sessionKey ? null : now))
  }
  return (
    <Modal
      key={shown.sessionKey}
      {...fixed}
      open={modal !== null}
      onClose={close}
      onOpenChangeComplete={drop}
      {...(!withoutData && { data: shown.data })}
    />
  )
}
