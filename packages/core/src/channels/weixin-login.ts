import { z } from 'zod'
import { ApiError } from '../api/api-error.ts'

/** Weixin waits for the number that its app shows. The service has several words for this, which the server passes on. */
export const isWeixinVerificationRequired = (status: string): boolean =>
  /verif/.test(status) && status !== 'verify_code_blocked'

/** A login is still under way. "scaned" is the service's own spelling. */
export const isWeixinLoginPending = (status: string): boolean =>
  ['wait', 'scaned', 'scaned_but_redirect'].includes(status) || isWeixinVerificationRequired(status)

/** Only then does asking again bring anything new. */
export const pollsProvider = (status: string): boolean =>
  isWeixinLoginPending(status) && !isWeixinVerificationRequired(status)

const textOrAbsent = z.string().optional().catch(undefined)
const WeixinConflictSchema = z.object({
  code: z.literal('weixin_already_connected'),
  agent_id: textOrAbsent,
  agent_name: textOrAbsent,
})
export type WeixinConflict = z.infer<typeof WeixinConflictSchema>

/** Another agent holds this Weixin account already. */
export function weixinConflict(error: unknown): WeixinConflict | undefined {
  if (!(error instanceof ApiError) || error.status !== 409) return undefined
  return WeixinConflictSchema.safeParse(error.body).data
}
