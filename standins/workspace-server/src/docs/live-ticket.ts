import type { WorkspaceCall } from '../engine/call.ts'
import { coEditingTicket } from './co-editing-ticket.ts'
import { findLiveText } from './live-text.ts'
import { refuse } from '../engine/refusal.ts'
import { canEditLive, sharedText } from './shared-texts.ts'

/** Creates a ticket for a live text. Includes the text's saved state if the request asks for it. */
export function liveTicket(call: WorkspaceCall, name: string) {
  const text = findLiveText(call.store, name)
  if (!text) return { enabled: false }
  if (!canEditLive(call.store, text))
    refuse(422, 'The latest edits of this text could not be saved.', { code: 'live_edits_refused' })
  const state = call.body['state'] === true && Buffer.from(sharedText(call.store, text)).toString('base64')
  return { enabled: true, ...coEditingTicket(call, name), ...(state && { state }) }
}
