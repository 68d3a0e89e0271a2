import { z } from 'zod'
import { hasStatus } from '../api/api-error.ts'

/** Whether Weixin waits for the number that its app shows. The service uses several status names for this. */
export const isWeixinVerificationRequired = (status: string): boolean =>
  /verif/.test(status) && status !== 'verify_code_blocked'

/** Whether a login is still in progress. "scaned" is the service's own spelling. */
export const isWeixinLoginPending = (status: string): boolean =>
  ['wait', 'scaned', 'scaned_but_redirect'].includes(status) || isWeixinVerificationRequired(status)

/** Whether polling can change the status. While a number is needed, it can't. */
export const pollsProvider = (status: string): boolean =>
  isWeixinLoginPending(status) && !isWeixinVerificationRequired(status)

const textOrAbsent = z.string().optional().catch(undefined)
const WeixinConflictSchema = z.object({
  code: z.literal('weixin_already_connected'),
  agent_id: textOrAbsent,
  agent_name: textOrAbsent,
})
export type WeixinConflict = z.infer<typeof WeixinConflictSchema>

/** Returns the agent that already uses this Weixin account, if the error is such a conflict. */
export function weixinConflict(error: unknown): WeixinConflict | undefined {
  if (!hasStatus(error, 409)) return undefined
  return WeixinConflictSchema.safeParse(error.body).data
}
