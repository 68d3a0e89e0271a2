import { recordOf } from '@quorvel/core/lib/is-record.ts'
import { createDeviceStore } from '@quorvel/core/platform/device-store.ts'

/** An issue is written by hand, or an agent is asked to write it. */
export type CreateMode = 'manual' | 'agent'

interface CreateModeState {
  lastMode: CreateMode
  /** The dialog's larger size, for both modes. */
  expanded: boolean
  setLastMode: (mode: CreateMode) => void
  setExpanded: (expanded: boolean) => void
}

/** How somebody likes the dialog for new issues. */
export const useCreateModeStore = createDeviceStore<CreateModeState>(
  (set) => ({
    lastMode: 'manual',
    expanded: false,
    setLastMode: (lastMode) => set({ lastMode }),
    setExpanded: (expanded) => set({ expanded }),
  }),
  {
    name: 'quorvel_create_mode',
    partialize: ({ lastMode, expanded }) => ({ lastMode, expanded }),
    merge: (stored, current) => {
      const { lastMode, expanded } = recordOf(stored)
      return { ...current, lastMode: lastMode === 'agent' ? 'agent' : 'manual', expanded: expanded === true }
    },
  },
)
