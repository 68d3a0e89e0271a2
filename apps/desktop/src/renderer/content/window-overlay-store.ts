import { create } from 'zustand'

/** What lies over the whole window before or beside any workspace. */
export type WindowOverlayState =
  | { type: 'new-workspace' }
  | { type: 'onboarding' }
  | { type: 'invitations'; invitationId?: string }

interface WindowOverlayStore {
  overlay: WindowOverlayState | null
  open(overlay: WindowOverlayState): void
  close(): void
}

export const useWindowOverlayStore = create<WindowOverlayStore>()((set) => ({
  overlay: null,
  open: (overlay) => set({ overlay }),
  close: () => set({ overlay: null }),
}))
