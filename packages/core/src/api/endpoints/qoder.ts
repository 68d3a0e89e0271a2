import { z } from 'zod'
import type { Http } from '../http.ts'
import { camelCased } from './camel-case.ts'
import { flag, lenient, record, text, texts } from './fields.ts'
import { callsOf, orElse } from './shapes.ts'

/**
 * The service's API for each region. A build that offers the service must set the real hosts. These placeholders use a
 * reserved domain, so that no access token can reach a stranger.
 */
export const QODER_REGIONS = {
  global: 'https://api.qoder.example/api/v1/cloud',
  cn: 'https://api.cn.qoder.example/api/v1/cloud',
}

const positive = (instead: number) => lenient(z.int().positive(), instead)

/** A workspace's connection to the hosted agents. Responses never contain the tokens. */
export type QoderConnection = z.output<typeof QoderConnectionSchema>
const QoderConnectionSchema = record({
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

/** A list of the service's agents or environments. */
export const parseQoderCatalog = (data: unknown): { id: string; name: string }[] =>
  orElse(QoderCatalogSchema, { items: [] })(data, 'qoder/catalog').items

export interface QoderConnectionInput {
  name: string
  baseUrl: string
  environmentId: string
  /** The access token for the service. An empty string keeps the stored one. */
  qoderToken: string
  /**
   * All repositories with their tokens. An empty token keeps the stored one. If the field is absent, no repository
   * changes.
   */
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

    /** Tests a connection without saving it. */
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

    /**
     * Fetches the environments of the service. With an empty token, the stored one is used. The request is a POST,
     * because a token must not be part of a URL.
     */
    listQoderEnvironments: (workspaceId: string, token: string, baseUrl: string, signal?: AbortSignal) =>
      read('POST /api/workspaces/:workspaceId/qoder/environments', parseQoderCatalog, {
        workspaceId,
        body: { qoder_token: token, base_url: baseUrl },
        signal,
        readOnly: true,
      }),
  }
}
