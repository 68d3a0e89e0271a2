import { recordOf } from '../../lib/is-record.ts'

const textOf = (value: unknown) => (typeof value === 'string' ? value : '')

/** The id of the hosted agent in an agent's runtime configuration. */
export const qoderAgentId = (config: unknown): string => textOf(recordOf(config)['qoder_agent_id'])

/** The repository that the hosted agent uses by default. Its fields are empty strings if there is none. */
export function qoderDefaultRepository(config: unknown): { url: string; ref: string } {
  const { url, ref } = recordOf(recordOf(config)['repository'])
  return { url: textOf(url), ref: textOf(ref) }
}
