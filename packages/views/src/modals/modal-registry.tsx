import { useState } from 'react'
import { useModalStore } from './modal-store.ts'
import { modals, type ModalId } from './modals.ts'

interface RetainedModal {
  modal: ModalId
  data: Record<string, unknown> | undefined
  /** Each showing is a fresh dialog. */
  sessionKey: number
  closing: boolean
}

/** What to show for the store's dialog, given what is shown: a closing dialog stays with its contents until it is gone. */
export function retainModal(
  held: RetainedModal | null,
  modal: ModalId | null,
  data: Record<string, unknown> | undefined,
): RetainedModal | null {
  if (modal === null) return held && !held.closing ? { ...held, closing: true } : held
  if (held && !held.closing && held.modal === modal && held.data === data) return held
  return { modal, data, sessionKey: (held?.sessionKey ?? 0) + 1, closing: false }
}

/** Draws the window's dialog. Mounted once for each window. */
export function ModalRegistry() {
  const { modal, data, close } = useModalStore((state) => state)
  const [held, setHeld] = useState<RetainedModal | null>(null)
  const shown = retainModal(held, modal, data)
  // While rendering, so that the dialog before is never drawn with the next one's data.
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
