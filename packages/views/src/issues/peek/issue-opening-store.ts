import { isRecord } from '@quorvel/core/lib/is-record.ts'
import { createDeviceStore } from '@quorvel/core/platform/device-store.ts'

/** What a plain click on an issue opens: its page or the side peek. */
export type IssueOpenMode = 'page' | 'peek'

interface IssueOpeningState {
  openMode: IssueOpenMode
  setOpenMode: (mode: IssueOpenMode) => void
}

export const useIssueOpeningStore = createDeviceStore<IssueOpeningState>(
  (set) => ({
    openMode: 'page',
    setOpenMode: (openMode) => set({ openMode }),
  }),
  {
    name: 'quorvel_issue_opening',
    partialize: ({ openMode }) => ({ openMode }),
    merge: (stored, current) => ({
      ...current,
      openMode: isRecord(stored) && stored['openMode'] === 'peek' ? 'peek' : 'page',
    }),
  },
)
