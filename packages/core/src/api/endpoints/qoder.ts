import { z } from 'zod'
import type { Http } from '../http.ts'
import { camelCased } from './camel-case.ts'
import { flag, lenient, record, text, texts } from './fields.ts'
import { callsOf, orElse } from './shapes.ts'

/**
 * The service's API in each of its regions. The hosts are to be set for a build that offers the service; until then they are
 * names that nobody can own, so that no access token reaches a stranger.
 */
export const QODER_REGIONS = {
  global: 'https://api.qoder.example/api/v1/cloud',
  cn: 'https://api.cn.qoder.example/api/v1/cloud',
}

const positive = (instead: number) => lenient(z.int().positive(), instead)

/** A workspace's connection to the hosted agents. The tokens themselves are never answered. */
export type QoderConnection = z.output<typeof QoderConnectionSchema>
export const QoderConnectionSchema = record({
  configured: flag,
  available: flag,
  name: text,
  base_url: text,
  environment_id: text,
  has_token: flag,
  repositories: texts,
  enabled: flag,
  status: text,
  last_error: text,
  max_concurrency: positive(3),
  run_timeout_minutes: positive(60),
  active_runs: lenient(z.int().nonnegative(), 0),
  queued_runs: lenient(z.int().nonnegative(), 0),
}).transform(camelCased)

export const parseQoderConnection = (data: unknown): QoderConnection => orElse(QoderConnectionSchema, {})(data, 'qoder')

const QoderCatalogSchema = record({ items: z.array(record({ id: z.string().min(1), name: z.string() })) })

/** The service's agents or environments. */
export const parseQoderCatalog = (data: unknown): { id: string; name: string }[] =>
  orElse(QoderCatalogSchema, { items: [] })(data, 'qoder/catalog').items

export interface QoderConnectionInput {
  name: string
  baseUrl: string
  environmentId: string
  /** Empty keeps the stored one. */
  qoderToken: string
  /** All repositories with their tokens, an empty one keeping what is stored. Absent leaves every repository as it is. */
  githubTokens?: Record<string, string>
  maxConcurrency: number
  runTimeoutMinutes: number
}

const wireInput = (input: QoderConnectionInput) => ({
  name: input.name,
  base_url: input.baseUrl,
  environment_id: input.environmentId,
  qoder_token: input.qoderToken,
  github_tokens: input.githubTokens,
  max_concurrency: input.maxConcurrency,
  run_timeout_minutes: input.runTimeoutMinutes,
})

export function qoderEndpoints(http: Http) {
  const { read, send } = callsOf(http)
  return {
    getQoderConnection: (workspaceId: string) =>
      read('GET /api/workspaces/:workspaceId/qoder', parseQoderConnection, { workspaceId }),

    saveQoderConnection: (workspaceId: string, input: QoderConnectionInput) =>
      read('PUT /api/workspaces/:workspaceId/qoder', parseQoderConnection, { workspaceId, body: wireInput(input) }),

    /** Tries a connection without saving it. */
    checkQoderConnection: (workspaceId: string, input: QoderConnectionInput) =>
      send('POST /api/workspaces/:workspaceId/qoder/check', { workspaceId, body: wireInput(input) }),

    stopQoderConnection: (workspaceId: string) =>
      read('POST /api/workspaces/:workspaceId/qoder/stop', parseQoderConnection, { workspaceId }),

    resumeQoderConnection: (workspaceId: string, input: QoderConnectionInput) =>
      read('POST /api/workspaces/:workspaceId/qoder/resume', parseQoderConnection, {
        workspaceId,
        body: wireInput(input),
      }),

    disconnectQoderConnection: (workspaceId: string, expectedActiveAgentIds: string[]) =>
      read('POST /api/workspaces/:workspaceId/qoder/disconnect', parseQoderConnection, {
        workspaceId,
        body: { expected_active_agent_ids: expectedActiveAgentIds },
      }),

    listQoderAgents: (workspaceId: string) =>
      read('GET /api/workspaces/:workspaceId/qoder/agents', parseQoderCatalog, { workspaceId }),

    /** With an empty token, those that the stored one can reach. A POST, since the token must not stand in an address. */
    listQoderEnvironments: (workspaceId: string, token: string, baseUrl: string, signal?: AbortSignal) =>
      read('POST /api/workspaces/:workspaceId/qoder/environments', parseQoderCatalog, {
        workspaceId,
        body: { qoder_token: token, base_url: baseUrl },
        signal,
        readOnly: true,
      }),
  }
}
