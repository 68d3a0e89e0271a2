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

/** The data that a line can use for its arguments. */
export interface At {
  api: ApiClient
  me: User
  workspace: Workspace
  /** Two issues and an agent that exist from the start. */
  issue: Issue
  other: Issue
  agent: Agent
  runtime: AgentRuntime
  /** For changes that clients can't make themselves. */
  store: Store
  /** Adds another user to the workspace, with a client of their own. */
  join: (name: string, role: MemberRole) => Promise<{ api: ApiClient; memberId: string }>
  /** Returns the text of the latest email. */
  mail: () => string
  /** Returns a response that an earlier line of the same table has stored under this name. */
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

/** A call of a client method: its arguments, the expected response, and optionally a name under which to store the response. */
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

/** A call that the server must reject with this status and an error message. */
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

/** Matches a record with at least these fields. */
export const has = (fields: object): unknown => expect.objectContaining(fields)
/** Matches a list with at least one such record. */
export const includes = (fields: object): unknown => expect.arrayContaining([has(fields)])
export const aText: unknown = expect.any(String)
export const aNumber: unknown = expect.any(Number)
export const aList: unknown = expect.any(Array)
