import { expect } from 'vitest'
import type { ApiClient } from '@quorvel/core/api/client.ts'
import type { Endpoints } from '@quorvel/core/api/endpoints.ts'
import type { Agent } from '@quorvel/core/types/agent.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import type { AgentRuntime } from '@quorvel/core/types/runtime.ts'
import type { User } from '@quorvel/core/types/user.ts'
import type { Workspace } from '@quorvel/core/types/workspace.ts'

/** What a line can name in its arguments. */
export interface At {
  me: User
  workspace: Workspace
  /** Two issues and an agent to work with. */
  issue: Issue
  other: Issue
  agent: Agent
  runtime: AgentRuntime
  /** An answer that an earlier line of the same family has kept. */
  kept: (name: string) => {
    id: string
    revision: number
    session_id?: string
    task_id?: string
    versions?: { id: string }[]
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
  args: (at: At) => Arguments<Endpoints[Name]>,
  holds?: unknown,
  keep?: string,
): Line => ({
  method,
  run: (api, at) => (api[method] as (...given: unknown[]) => unknown)(...args(at)),
  holds,
  keep,
})

/** A record with at least these fields. */
export const has = (fields: object): unknown => expect.objectContaining(fields)
/** A list with at least one such record. */
export const includes = (fields: object): unknown => expect.arrayContaining([has(fields)])
export const aText: unknown = expect.any(String)
export const aNumber: unknown = expect.any(Number)
export const aList: unknown = expect.any(Array)
