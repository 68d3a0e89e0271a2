import { createDeviceStore } from '@quorvel/core/platform/device-store.ts'
import type { RailSpaceId } from '../../layout/space-for-path.ts'

export const RAIL_SPACES: readonly RailSpaceId[] = ['work', 'team', 'chat', 'docs', 'autopilots']
export const RAIL_SPACE_IDS: ReadonlySet<unknown> = new Set(RAIL_SPACES)

interface RailOrderState {
  /** Nothing until the person moves a space. What an older or newer version stored may be anything: read it through `resolveRailOrder`. */
  order: RailSpaceId[] | null
  setOrder: (order: readonly RailSpaceId[]) => void
}

const isDefault = (order: readonly RailSpaceId[]) => order.every((space, index) => space === RAIL_SPACES[index])

export const useRailOrderStore = createDeviceStore<RailOrderState>(
  (set) => ({
    order: null,
    // The default is stored as no order, so that a space that comes later finds its place, and there is nothing to reset.
    setOrder: (order) => set({ order: isDefault(order) ? null : [...order] }),
  }),
  {
    name: 'quorvel_rail_order',
    partialize: ({ order }) => ({ order }),
  },
)

/** The saved order without what is no space, and with the spaces that it lacks, each behind its neighbour in the default order. */
export function resolveRailOrder(saved: unknown): RailSpaceId[] {
  if (!Array.isArray(saved)) return [...RAIL_SPACES]
  const order = [...new Set(saved)].filter((id): id is RailSpaceId => RAIL_SPACE_IDS.has(id))
  for (const [index, id] of RAIL_SPACES.entries()) {
    if (!order.includes(id)) order.splice(index === 0 ? 0 : order.indexOf(RAIL_SPACES[index - 1]!) + 1, 0, id)
  }
  return order
}

/** Puts a space in the place of another one; what isn't among them changes nothing. */
export function moveSpace(order: readonly RailSpaceId[], moved: string, target: string): RailSpaceId[] {
  const [from, to] = [order.findIndex((id) => id === moved), order.findIndex((id) => id === target)]
  const space = order[from]
  return space && to >= 0 ? order.toSpliced(from, 1).toSpliced(to, 0, space) : [...order]
}
