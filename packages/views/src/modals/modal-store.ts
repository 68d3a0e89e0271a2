import { create } from 'zustand'
import type { ModalId } from './modals.ts'

interface ModalState {
  modal: ModalId | null
  data: Record<string, unknown> | undefined
  /** Opens a dialog and replaces the current one. `data` may contain callbacks. */
  open: (id: ModalId, data?: Record<string, unknown>) => void
  close: () => void
}

/** The window's current dialog. It doesn't depend on the component that opened it, such as a menu that closes. */
export const useModalStore = create<ModalState>((set) => ({
  modal: null,
  data: undefined,
  open: (modal, data) => set({ modal, data }),
  close: () => set({ modal: null }),
}))
