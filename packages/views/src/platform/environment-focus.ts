import { messageOf } from '@quorvel/core/lib/message-of.ts'
import { daemonAPI, unsupported } from './desktop-bridge.ts'

export type EnvironmentFocusResult = { ok: true } | { ok: false; reason: string; error?: string }

export const canFocusLocalEnvironments = (): boolean => typeof daemonAPI()?.focusEnvironment === 'function'

/** Brings the window of an agent's environment on this machine to the front. */
export async function focusLocalEnvironment(key: string): Promise<EnvironmentFocusResult> {
  try {
    return (await daemonAPI()?.focusEnvironment?.(key)) ?? unsupported
  } catch (error) {
    return { ok: false, reason: 'failed', error: messageOf(error) }
  }
}
