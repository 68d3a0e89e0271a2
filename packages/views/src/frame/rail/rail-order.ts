import { resolveOrder } from '@quorvel/core/lib/item-order.ts'
import { createDeviceStore } from '@quorvel/core/platform/device-store.ts'
import type { RailSpaceId } from '../../layout/space-for-path.ts'

export const RAIL_SPACES: readonly RailSpaceId[] = ['work', 'team', 'chat', 'docs', 'autopilots']
export const RAIL_SPACE_IDS: ReadonlySet<unknown> = new Set(RAIL_SPACES)

interface RailOrderState {
  /**
   * Null until the user has moved a space. The stored value can be from another version, so always read it through
   * `resolveRailOrder`.
   */
  order: RailSpaceId[] | null
  setOrder: (order: readonly RailSpaceId[]) => void
}

const isDefault = (order: readonly RailSpaceId[]) => order.every((space, index) => space === RAIL_SPACES[index])

export const useRailOrderStore = createDeviceStore<RailOrderState>(
  (set) => ({
    order: null,
    // The default order is stored as null. Spaces that are added in later versions then get their default position.
    setOrder: (order) => set({ order: isDefault(order) ? null : [...order] }),
  }),
  {
    name: 'quorvel_rail_order',
    partialize: ({ order }) => ({ order }),
  },
)

export const resolveRailOrder = (saved: unknown): RailSpaceId[] => resolveOrder(saved, RAIL_SPACES)
