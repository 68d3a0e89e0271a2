import { create } from 'zustand'
import type { ModalId } from './modals.ts'

interface ModalState {
  modal: ModalId | null
  data: Record<string, unknown> | undefined
  /** Takes the place of whatever dialog is open. `data` may carry callbacks. */
  open: (id: ModalId, data?: Record<string, unknown>) => void
  close: () => void
}

/** The one dialog that the window shows. Whoever opens it need not stay: a menu closes, the dialog remains. */
export const useModalStore = create<ModalState>((set) => ({
  modal: null,
  data: undefined,
  open: (modal, data) => set({ modal, data }),
  close: () => set({ modal: null }),
}))
