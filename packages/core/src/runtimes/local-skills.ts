import { queryOptions } from '@tanstack/react-query'
import { api } from '../api/client.ts'
import type { LocalSkillImport, RuntimeLocalSkillImportRequest, LocalSkillList } from '../api/endpoints/skills.ts'
import { runDiscoveryJob } from './discovery-job.ts'
import { runtimeLocalSkillsKeys } from './keys.ts'

/** A tool server that is configured on the machine itself. */
export interface RuntimeMcpServer {
  name: string
  transport?: string
  enabled?: boolean
  source?: string
}

/** The skills and tool servers on a runtime's machine. */
export interface RuntimeCapabilities {
  skills: LocalSkillList['skills']
  supported: boolean
  mcpServers: RuntimeMcpServer[]
  mcpSupported: boolean
}

const POLL_INTERVAL_MS = 500
const POLL_TIMEOUT_MS = 60_000
/** How long to wait for an import. It is long, because the import includes all files of the skill. */
const IMPORT_POLL_TIMEOUT_MS = 120_000
/** There is no event for skills that are added on the machine. */
const STALE_MS = 60_000

const hasFailed = ({ status }: { status: string }) => status === 'failed' || status === 'timeout'

export async function resolveRuntimeLocalSkills(runtimeId: string): Promise<RuntimeCapabilities> {
  const here = api.here()
  const answer = await runDiscoveryJob({
    start: () => here.initiateListLocalSkills(runtimeId),
    ask: (id) => here.getListLocalSkillsResult(runtimeId, id),
    intervalMs: POLL_INTERVAL_MS,
    timeoutMs: POLL_TIMEOUT_MS,
    timeoutMessage: 'runtime local skill discovery timed out',
  })
  if (hasFailed(answer)) throw new Error(answer.error || 'runtime local skill discovery failed')
  return {
    skills: answer.skills,
    supported: answer.supported,
    mcpServers: answer.mcp_servers as RuntimeMcpServer[],
    mcpSupported: answer.mcp_supported,
  }
}

/**
 * The skills and tool servers on a runtime's machine. Use it only for a runtime that is online, because others can't
 * respond.
 */
export const runtimeLocalSkillsOptions = (runtimeId: string | null | undefined) =>
  queryOptions({
    queryKey: runtimeId ? runtimeLocalSkillsKeys.forRuntime(runtimeId) : runtimeLocalSkillsKeys.all(),
    queryFn: () => resolveRuntimeLocalSkills(runtimeId ?? ''),
    enabled: Boolean(runtimeId),
    staleTime: STALE_MS,
    retry: false,
  })

/** The same query under a second name, because its response contains both skills and tool servers. */
export const runtimeCapabilitiesOptions = runtimeLocalSkillsOptions

export type SkillImportOutcome =
  | { status: 'conflict'; conflict: NonNullable<LocalSkillImport['conflict']> }
  | { status: 'created' | 'updated'; skill: NonNullable<LocalSkillImport['skill']> }

/** Imports a skill from the machine into the workspace. */
export async function resolveRuntimeLocalSkillImport(
  runtimeId: string,
  request: RuntimeLocalSkillImportRequest,
  here = api.here(),
): Promise<SkillImportOutcome> {
  const answer = await runDiscoveryJob({
    start: () => here.initiateImportLocalSkill(runtimeId, request),
    ask: (id) => here.getImportLocalSkillResult(runtimeId, id),
    intervalMs: POLL_INTERVAL_MS,
    timeoutMs: IMPORT_POLL_TIMEOUT_MS,
    timeoutMessage: 'runtime local skill import timed out',
  })
  const { status, error, conflict, skill, action } = answer
  if (status === 'conflict') {
    if (!conflict) throw new Error('runtime local skill import conflict missing details')
    return { status, conflict }
  }
  if (hasFailed(answer)) throw new Error(error || 'runtime local skill import failed')
  if (!skill) throw new Error('runtime local skill import did not return a skill')
  return { status: action === 'overwrite' ? 'updated' : 'created', skill }
}
