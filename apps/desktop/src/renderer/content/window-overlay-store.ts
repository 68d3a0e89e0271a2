import { askBeforeDiscarding } from '@quorvel/ui/lib/typed-text.ts'
import { create } from 'zustand'

/** A page that belongs to no workspace and covers the whole window. */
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

export const isWindowCovered = (): boolean => useWindowOverlayStore.getState().overlay !== null

/** Runs an action that closes or replaces the overlay. Asks first if the overlay has unsaved text. */
export function leaveOverlay(action: () => void): void {
  if (!isWindowCovered() || !askBeforeDiscarding(action)) action()
}
