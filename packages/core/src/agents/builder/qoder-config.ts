import { isRecord } from '../../lib/is-record.ts'

const fieldsOf = (value: unknown) => (isRecord(value) ? value : {})
const textOf = (value: unknown) => (typeof value === 'string' ? value : '')

/** The hosted agent that an agent's runtime configuration names. */
export const qoderAgentId = (config: unknown): string => textOf(fieldsOf(config)['qoder_agent_id'])

/** The repository that the hosted agent works in when nobody names one. Empty texts when there is none. */
export function qoderDefaultRepository(config: unknown): { url: string; ref: string } {
  const { url, ref } = fieldsOf(fieldsOf(config)['repository'])
  return { url: textOf(url), ref: textOf(ref) }
}
