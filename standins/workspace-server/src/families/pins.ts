import type { WorkspaceCall } from '../engine/call.ts'
import { list, oneOf, readFields, record, text } from '../engine/fields.ts'
import { records, type Stored } from '../engine/records.ts'
import { inWorkspace } from '../engine/routes.ts'
import { insert, remove, tell } from '../engine/write.ts'

interface Pin extends Stored {
  owner_id: string
  item_type: string
  item_id: string
}
const pins = records<Pin>('pin')

const mine = ({ store, workspace, userId }: WorkspaceCall) =>
  pins.list(store, { workspaceId: workspace.id, ownerId: userId })
const show = ({ id, item_type, item_id, position = 0 }: Pin) => ({ id, item_type, item_id, position })

const news = ({ userId }: WorkspaceCall) => [{ type: 'pin:changed', payload: {}, userIds: [userId] }]

export const pinRoutes = [
  inWorkspace('GET /api/pins', (call) => mine(call).map((pin) => show(pin))),
  inWorkspace('POST /api/pins', (call) => {
    const item = readFields({ item_type: oneOf('issue', 'project', 'view'), item_id: text(1) }, call.body, true) as {
      item_type: string
      item_id: string
    }
    const held = mine(call)
    const same = held.find((pin) => pin.item_type === item.item_type && pin.item_id === item.item_id)
    const position = Math.max(0, ...held.map((pin) => pin.position ?? 0)) + 1
    const place = { workspace_id: call.workspace.id, owner_id: call.userId, position }
    return show(same ?? insert(call, pins, { ...item, ...place }, () => news(call)))
  }),
  inWorkspace('DELETE /api/pins/:itemType/:itemId', (call) => {
    const { itemType, itemId } = call.params
    const held = mine(call).find((pin) => pin.item_type === itemType && pin.item_id === itemId)
    if (held) remove(call, pins, held.id, { announce: () => news(call) })
  }),
  inWorkspace('PUT /api/pins/order', (call) => {
    const { items } = readFields({ items: list(record) }, call.body, true) as { items: Pick<Pin, 'id' | 'position'>[] }
    call.store.commit(() => {
      for (const pin of mine(call)) {
        const position = items.find(({ id }) => id === pin.id)?.position
        if (typeof position === 'number') pins.update(call.store, { ...pin, position }, pin)
      }
      tell(call, news(call))
    })
  }),
]
