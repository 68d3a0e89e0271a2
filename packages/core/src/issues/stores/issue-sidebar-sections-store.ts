import { createDeviceStore } from '../../platform/device-store.ts'

interface IssueSidebarSectionsState {
  /** The user's order. Null until they change it. May contain unknown names from another version. */
  order: string[] | null
  hidden: string[]
  setOrder: (order: readonly string[]) => void
  setHidden: (id: string, isHidden: boolean) => void
  reset: () => void
}

/** The sections of the sidebar beside an issue and their order. Shared by all issues. */
export const useIssueSidebarSectionsStore = createDeviceStore<IssueSidebarSectionsState>(
  (set) => ({
    order: null,
    hidden: [],
    setOrder: (order) => set({ order: [...order] }),
    setHidden: (id, isHidden) =>
      set(({ hidden }) => {
        const others = hidden.filter((other) => other !== id)
        return { hidden: isHidden ? [...others, id] : others }
      }),
    reset: () => set({ order: null, hidden: [] }),
  }),
  {
    name: 'quorvel_issue_sidebar_sections',
    partialize: ({ order, hidden }) => ({ order, hidden }),
    merge: (stored, initial) => {
      const { order, hidden } = (stored ?? {}) as Partial<Record<'order' | 'hidden', unknown>>
      return { ...initial, order: textsIn(order), hidden: textsIn(hidden) ?? [] }
    },
  },
)

const textsIn = (value: unknown): string[] | null =>
  Array.isArray(value) ? value.filter((entry) => typeof entry === 'string') : null

export const selectIssueSidebarCustomized = ({ order, hidden }: IssueSidebarSectionsState): boolean =>
  order !== null || hidden.length > 0
