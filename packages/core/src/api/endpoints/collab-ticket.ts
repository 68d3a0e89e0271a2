import { z } from 'zod'
import { flag, maybe, record, text } from './fields.ts'
import { orElse } from './shapes.ts'

/** Admits to the live editing session of a document or of an issue's description. */
export type DocCollabTicket = z.infer<typeof DocCollabTicketSchema>
export const DocCollabTicketSchema = record({
  enabled: flag,
  token: text,
  expires_at: text,
  document: text,
  /** What was last saved, in Base64. Sent when it was asked for. */
  state: maybe(z.string()),
}).transform(({ expires_at: expiresAt, ...ticket }) => ({ ...ticket, expiresAt }))

/** An unreadable ticket leaves live editing off; the text can still be edited alone. */
export const collabTicket = orElse(DocCollabTicketSchema, { enabled: false })

export interface CollabTicketOptions {
  state?: boolean
}

export const collabTicketBody = ({ state }: CollabTicketOptions = {}) => (state ? { state: true } : undefined)
