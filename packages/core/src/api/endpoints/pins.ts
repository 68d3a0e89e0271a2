/*
 * Builds the calls that list, add, remove and reorder pins, each of which links to an item by its
 * type and id.
 */
import { z } from 'zod'
import type { Pin, PinnedItemType } from '../../types/workspace.ts'
import type { Http } from '../http.ts'
import { number, record, word } from './fields.ts'
import { callsOf, orElse, orFail } from './shapes.ts'

const PinSchema: z.ZodType<Pin> = record({
  id: z.string(),
  item_type: word<PinnedItemType>(),
  item_id: z.string(),
  position: number,
})

export function pinsEndpoints(http: Http) {
  const { read, send } = callsOf(http)
  return {
    listPins: () => read('GET /api/pins', orElse(z.array(PinSchema), [])),

    /** Adds the pin at the end of the list. */
    createPin: (item: Pick<Pin, 'item_type' | 'item_id'>) =>
      read('POST /api/pins', orFail(PinSchema, 'Invalid pin response'), { body: item }),

    // Identifies the pin by the item it points to, not by the pin's own `id`, which `reorderPins`
    // uses.
    deletePin: (itemType: PinnedItemType, itemId: string) =>
      send('DELETE /api/pins/:itemType/:itemId', { itemType, itemId }),

    // Each entry pairs a pin's `id` with its new `position`.
    reorderPins: (order: { items: Pick<Pin, 'id' | 'position'>[] }) => send('PUT /api/pins/order', { body: order }),
  }
}
