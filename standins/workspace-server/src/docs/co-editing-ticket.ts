import { atLeast, type Call, type WorkspaceCall } from '../engine/call.ts'
import { canSee, membershipOf, sightOfCall, workspaces } from '../engine/people.ts'
import type { Store } from '../engine/store.ts'
import { isSignature, sessionOf, signature, tokenOf } from '../engine/tokens.ts'
import { findLiveText } from './live-text.ts'

/** The content of a ticket: who may edit which text. */
export interface Admission {
  name: string
  workspaceId: string
  userId: string
  sessionId: string
}

/** How long a ticket can be used to join, in milliseconds. Connected clients stay as long as they have access. */
const lifetime = 5 * 60_000

/** The prefix prevents other signed values from being used as tickets. */
const signed = (content: string) => `co-editing:${content}`

export function coEditingTicket({ store, workspace, userId, sessionId }: WorkspaceCall, name: string) {
  const expires_at = new Date(Date.parse(store.now()) + lifetime).toISOString()
  const admission: Admission = { name, workspaceId: workspace.id, userId, sessionId }
  const content = Buffer.from(JSON.stringify({ ...admission, expires_at })).toString('base64url')
  return { document: name, expires_at, token: `${content}.${signature(store, signed(content))}` }
}

export function readTicket(store: Store, ticket: string): Admission | undefined {
  const [content = '', mac = ''] = ticket.split('.')
  if (!isSignature(store, signed(content), mac)) return undefined
  const { expires_at, ...admission } = JSON.parse(Buffer.from(content, 'base64url').toString()) as Admission & {
    expires_at: string
  }
  return expires_at > store.now() ? admission : undefined
}

/** The call to save edits with. Undefined if the person no longer has access. */
export function writerOf(store: Store, { name, workspaceId, userId, sessionId }: Admission): Call | undefined {
  const session = sessionOf(store, tokenOf(store, { id: sessionId, kind: 'session' }))
  const workspace = workspaces.find(store, workspaceId)
  const role = membershipOf(store, workspaceId, userId)?.role
  const text = findLiveText(store, name)
  if (!session || !workspace || !role || text?.workspaceId !== workspaceId) return undefined
  const call: Call = { store, workspace, role, userId, actor: { type: 'member', id: userId } }
  return atLeast(call, 'member') && canSee(sightOfCall(call), text.projectId) ? call : undefined
}
