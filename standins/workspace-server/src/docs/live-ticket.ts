import type { WorkspaceCall } from '../engine/call.ts'
import { coEditingTicket } from './co-editing-ticket.ts'
import { findLiveText } from './live-text.ts'
import { sharedText } from './shared-texts.ts'

/** Creates a ticket for a live text. Includes the text's saved state if the request asks for it. */
export function liveTicket(call: WorkspaceCall, name: string) {
  const text = findLiveText(call.store, name)
  if (!text) return { enabled: false }
  const state = call.body['state'] === true && Buffer.from(sharedText(call.store, text)).toString('base64')
  return { enabled: true, ...coEditingTicket(call, name), ...(state && { state }) }
}
