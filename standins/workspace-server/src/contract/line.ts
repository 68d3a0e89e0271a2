import { expect } from 'vitest'
import { ApiError } from '@quorvel/core/api/api-error.ts'
import type { ApiClient } from '@quorvel/core/api/client.ts'
import type { Endpoints } from '@quorvel/core/api/endpoints.ts'
import type { Agent } from '@quorvel/core/types/agent.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import type { AgentRuntime } from '@quorvel/core/types/runtime.ts'
import type { User } from '@quorvel/core/types/user.ts'
import type { MemberRole, Workspace } from '@quorvel/core/types/workspace.ts'
import type { Store } from '../engine/store.ts'

/** What a line can name in its arguments. */
export interface At {
  api: ApiClient
  me: User
  workspace: Workspace
  /** Two issues and an agent to work with. */
  issue: Issue
  other: Issue
  agent: Agent
  runtime: AgentRuntime
  /** For what comes to the server on other ways than through the client. */
  store: Store
  /** Somebody else in the workspace, with a client of their own. */
  join: (name: string, role: MemberRole) => Promise<{ api: ApiClient; memberId: string }>
  /** The text of the latest mail. */
  mail: () => string
  /** An answer that an earlier line of the same family has kept. */
  kept: (name: string) => {
    id: string
    revision: number
    session_id?: string
    task_id?: string
    versions?: { id: string }[]
    data?: { id: string }[]
    instance_id?: string
  }
}

export interface Line {
  method: string
  run: (api: ApiClient, at: At) => unknown
  holds: unknown
  keep: string | undefined
}

type Arguments<Method> = Method extends (...args: infer Given) => unknown ? Given : never

/** One call of the client: its arguments, what the answer must hold, and a name to keep the answer under. */
export const line = <Name extends keyof Endpoints>(
  method: Name,
  args: (at: At) => Arguments<Endpoints[Name]> | Promise<Arguments<Endpoints[Name]>>,
  holds?: unknown,
  keep?: string,
): Line => ({
  method,
  run: async (api, at) => (api[method] as (...given: unknown[]) => unknown)(...(await args(at))),
  holds,
  keep,
})

/** One call that the server turns down with this status and a sentence for the person. */
export const refused = <Name extends keyof Endpoints>(
  method: Name,
  args: (at: At) => Arguments<Endpoints[Name]> | Promise<Arguments<Endpoints[Name]>>,
  status = 503,
): Line => ({
  ...line(method, args, { status, message: expect.stringMatching(/^[A-Z].+\.$/) }),
  async run(api, at) {
    const given = await args(at)
    try {
      return await (api[method] as (...all: unknown[]) => unknown)(...given)
    } catch (error) {
      if (!(error instanceof ApiError)) throw error
      return { status: error.status, message: error.message }
    }
  },
})

/** A record with at least these fields. */
export const has = (fields: object): unknown => expect.objectContaining(fields)
/** A list with at least one such record. */
export const includes = (fields: object): unknown => expect.arrayContaining([has(fields)])
export const aText: unknown = expect.any(String)
export const aNumber: unknown = expect.any(Number)
export const aList: unknown = expect.any(Array)
