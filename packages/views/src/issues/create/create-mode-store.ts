import { recordOf } from '@quorvel/core/lib/is-record.ts'
import { createDeviceStore } from '@quorvel/core/platform/device-store.ts'

/** In manual mode the user writes the issue, and in agent mode an agent does. */
export type CreateMode = 'manual' | 'agent'

interface CreateModeState {
  lastMode: CreateMode
  /** Whether the dialog is enlarged. Applies to both modes. */
  expanded: boolean
  setLastMode: (mode: CreateMode) => void
  setExpanded: (expanded: boolean) => void
}

/** The user's preferences for the dialog that creates issues. */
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
