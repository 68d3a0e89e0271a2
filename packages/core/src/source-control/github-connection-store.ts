import { z } from 'zod'
import { create } from 'zustand'

interface PendingConnection {
  workspaceID: string
  connectionID: string
  /** Set after the app was installed. */
  installationID: string
}

interface GitHubConnectionState {
  connection: PendingConnection | null
  begin(workspaceID: string, connectionID: string): void
  /** Handles an installation event, and ignores it unless it belongs to the pending connection. */
  complete(payload: unknown): void
  /** Clears the pending connection of one workspace, or of any. */
  reset(workspaceID?: string): void
}

const InstallationEventSchema = z.object({
  installation: z.object({ id: z.string(), workspace_id: z.string() }),
  connection_id: z.string().nullish(),
})

/** The GitHub App installation that the person is completing in the browser. */
export const useGitHubConnectionStore = create<GitHubConnectionState>((set) => ({
  connection: null,
  begin: (workspaceID, connectionID) => set({ connection: { workspaceID, connectionID, installationID: '' } }),
  complete(payload) {
    const event = InstallationEventSchema.safeParse(payload)
    if (!event.success) return
    const { installation, connection_id } = event.data
    set(({ connection }) => {
      const isOurs =
        connection?.installationID === '' &&
        connection.workspaceID === installation.workspace_id &&
        (connection.connectionID === '' || connection.connectionID === connection_id)
      return isOurs ? { connection: { ...connection, installationID: installation.id } } : {}
    })
  },
  reset: (workspaceID) =>
    set(({ connection }) =>
      workspaceID === undefined || connection?.workspaceID === workspaceID ? { connection: null } : {},
    ),
}))
