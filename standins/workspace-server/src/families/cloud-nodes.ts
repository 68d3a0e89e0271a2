/*
 * Lists, creates and removes the simulated cloud machines of a workspace. No timer drives them:
 * show works out the status from a machine's age for each answer, so the status is never stored.
 */
import { number, optional, readFields, text } from '../engine/fields.ts'
import { records, type Stored } from '../engine/records.ts'
import { gone, refuse } from '../engine/refusal.ts'
import { forMembers } from '../engine/routes.ts'
import { insert, remove } from '../engine/write.ts'

/** A simulated cloud machine. It starts after a few seconds and then does nothing. */
interface CloudNode extends Stored {
  workspace_id: string
  name?: string
  instance_id: string
  instance_type: string
  region: string
}
const nodes = records<CloudNode>('cloud_node', 'machine')
/**
 * In milliseconds.
 */
const startTakes = 8000

/**
 * A machine created at 12:00:00 is launching until 12:00:07.999 and running from 12:00:08.
 */
const show = (node: CloudNode, now: string) => ({
  ...node,
  status: Date.parse(now) - Date.parse(node.created_at) < startTakes ? 'launching' : 'running',
})

export const cloudNodeRoutes = [
  forMembers('GET /api/cloud-runtime/nodes', ({ store, workspace, query }) => {
    // The stored order is reversed before the page is cut, so an offset of 20 skips the last 20
    // stored machines.
    const offset = Number(query.get('offset') ?? 0)
    return nodes
      .list(store, { workspaceId: workspace.id })
      .toReversed()
      .slice(offset, offset + Number(query.get('limit') ?? 20))
      .map((node) => show(node, store.now()))
  }),
  forMembers('POST /api/cloud-runtime/nodes', (call) => {
    const fields = { name: optional(text(0, 100)), instance_type: text(1), disk_size_gb: number }
    // The disk size is split off because it is only checked, not stored. Exactly 1000 GB is still
    // accepted.
    const { disk_size_gb: disk, ...input } = readFields(fields, call.body, true) as unknown as CloudNode & {
      disk_size_gb: number
    }
    if (disk > 1000) refuse(400, 'A disk can have at most 1000 GB.', { code: 'disk_too_large' })
    const node = insert<CloudNode>(call, nodes, {
      ...input,
      workspace_id: call.workspace.id,
      instance_id: `i-${call.store.newId().slice(0, 8)}`,
      region: 'practice-1',
    })
    return show(node, call.store.now())
  }),
  forMembers('DELETE /api/cloud-runtime/nodes/:instanceId', (call) => {
    // Clients address a machine by instance_id, not by record id. Searching only this workspace's
    // machines makes those of other workspaces count as missing.
    const node = nodes
      .list(call.store, { workspaceId: call.workspace.id })
      .find(({ instance_id }) => instance_id === call.params['instanceId'])
    remove(call, nodes, node?.id ?? gone(nodes.noun), {})
  }),
]
