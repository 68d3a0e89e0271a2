import { setApiInstance, type ApiClient } from '../../api/client.ts'
import { inThisWorkspace } from '../../platform/workspace-identity.ts'
import type { Issue } from '../../types/issue.ts'

type Method = (...input: unknown[]) => unknown

/** Replaces the server by these methods. Calling any other method throws an error with its name. */
export function useFakeApi<M extends { [K in keyof ApiClient]?: unknown }>(methods: M): M {
  const client = new Proxy(methods, {
    get(known, name) {
      if (name in known) return Reflect.get(known, name)
      if (name === 'here') return bindToWorkspace
      throw new Error(`The test's server has no answer to ${String(name)}`)
    },
  })
  const bindToWorkspace = () => {
    const call = inThisWorkspace((method: never, input: unknown[]) => (client[method] as Method)(...input))
    return new Proxy(client, {
      get:
        (_, method) =>
        (...input: unknown[]) =>
          call(method as never, input),
    })
  }
  setApiInstance(client as unknown as ApiClient)
  return methods
}

let made = 0

/** A complete issue with default values for all fields that the test doesn't set. */
export function makeIssue(fields: Partial<Issue> = {}): Issue {
  made += 1
  return {
    id: `issue-${made}`,
    workspace_id: 'ws',
    number: made,
    identifier: `QRV-${made}`,
    title: `Issue ${made}`,
    status: 'todo',
    priority: 'none',
    position: made,
    created_at: '2026-01-02T03:04:05.678Z',
    updated_at: '2026-01-02T03:04:05.678Z',
    ...fields,
  }
}
