import { isRecord } from '../../lib/is-record.ts'

/** The provider of runtimes that host agents of their own. */
export const QODER_CLOUD_PROVIDER = 'qoder_cloud'

const fieldsOf = (value: unknown) => (isRecord(value) ? value : {})
const textOf = (value: unknown) => (typeof value === 'string' ? value : '')

/** The hosted agent that an agent's runtime configuration names. */
export const qoderAgentId = (config: unknown): string => textOf(fieldsOf(config)['qoder_agent_id'])

/** The repository that the hosted agent works in when nobody names one. Empty texts when there is none. */
export function qoderDefaultRepository(config: unknown): { url: string; ref: string } {
  const { url, ref } = fieldsOf(fieldsOf(config)['repository'])
  return { url: textOf(url), ref: textOf(ref) }
}
