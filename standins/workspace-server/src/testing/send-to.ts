import type { WorkspaceServer } from '../server.ts'

/** Returns a function that sends requests such as "POST /api/labels" to the server of a test, as a signed-in member. */
export const sendTo = (getServer: () => WorkspaceServer) =>
  async function send<T>(line: string, body?: object): Promise<T> {
    const { url, token } = getServer()
    const [method = '', path = ''] = line.split(' ')
    const response = await fetch(url + path, {
      method,
      headers: { Authorization: `Bearer ${token}`, 'X-Workspace-Slug': 'larkfield' },
      ...(body && { body: JSON.stringify(body) }),
    })
    return (response.status === 204 ? undefined : await response.json()) as T
  }
