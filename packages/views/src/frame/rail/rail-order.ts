import { createDeviceStore } from '@quorvel/core/platform/device-store.ts'
import type { RailSpaceId } from '../../layout/space-for-path.ts'

export const RAIL_SPACES: readonly RailSpaceId[] = ['work', 'team', 'chat', 'docs', 'autopilots']
export const RAIL_SPACE_IDS: ReadonlySet<unknown> = new Set(RAIL_SPACES)

interface RailOrderState {
  /** Null until the user has moved a space. The stored value can be from another version, so always read it through `resolveRailOrder`. */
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

/**
 * Returns a valid order. Unknown spaces are removed from the saved order, and missing ones are added after their neighbour in the default
 * order.
 */
export function resolveRailOrder(saved: unknown): RailSpaceId[] {
  if (!Array.isArray(saved)) return [...RAIL_SPACES]
  const order = [...new Set(saved)].filter((id): id is RailSpaceId => RAIL_SPACE_IDS.has(id))
  for (const [index, id] of RAIL_SPACES.entries()) {
    if (!order.includes(id)) order.splice(index === 0 ? 0 : order.indexOf(RAIL_SPACES[index - 1]!) + 1, 0, id)
  }
  return order
}

/** Moves a space to the position of another one. Returns the same order if one of them isn't in it. */
export function moveSpace(order: readonly RailSpaceId[], moved: string, target: string): RailSpaceId[] {
  const [from, to] = [order.findIndex((id) => id === moved), order.findIndex((id) => id === target)]
  const space = order[from]
  return space && to >= 0 ? order.toSpliced(from, 1).toSpliced(to, 0, space) : [...order]
}
