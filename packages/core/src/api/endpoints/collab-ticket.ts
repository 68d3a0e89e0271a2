import { z } from 'zod'
import { flag, maybe, record, text } from './fields.ts'
import { orElse } from './shapes.ts'

/** Grants access to the live editing session of a document or an issue's description. */
export type DocCollabTicket = z.infer<typeof DocCollabTicketSchema>
export const DocCollabTicketSchema = record({
  enabled: flag,
  token: text,
  expires_at: text,
  document: text,
  /** The last saved state in Base64. Only sent on request. */
  state: maybe(z.string()),
}).transform(({ expires_at: expiresAt, ...ticket }) => ({ ...ticket, expiresAt }))

/** With an invalid ticket live editing is off, and the text can still be edited alone. */
export const collabTicket = orElse(DocCollabTicketSchema, { enabled: false })

export interface CollabTicketOptions {
  state?: boolean
}

export const collabTicketBody = ({ state }: CollabTicketOptions = {}) => (state ? { state: true } : undefined)
