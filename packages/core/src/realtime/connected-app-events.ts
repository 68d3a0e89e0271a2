import { refresh } from '../cache/entries.ts'
import { channelKeys } from '../channels/channel-keys.ts'
import { composioToolkitsKey, connectedAppsKeys } from '../connected-apps/keys.ts'
import type { RealtimeFamily } from './family.ts'

/** Agents' app requests, their connected apps, and the chat platforms on which they can be reached. */
export const connectedAppEvents: RealtimeFamily = {
  inWorkspace: (ws) => [connectedAppsKeys.all(ws), channelKeys.all(ws)],
  everywhere: [composioToolkitsKey()],

  attach: ({ cache }) => ({
    inBurst: {
      'app_request:*': ({ issue_id }: { issue_id?: string }, { ws }) => {
        if (!ws) return
        refresh(cache, connectedAppsKeys.requests(ws))
        // The overview contains open requests for team accounts.
        refresh(cache, connectedAppsKeys.overview(ws))
        if (issue_id) refresh(cache, connectedAppsKeys.issueCalls(ws, issue_id))
      },
      // A save replaces an agent's whole app list, so it must not be based on an outdated copy. Otherwise it would
      // remove apps that others have added.
      'agent:*': (_event, { ws }) => {
        if (!ws) return
        refresh(cache, connectedAppsKeys.overview(ws))
        refresh(cache, connectedAppsKeys.allAgentApps(ws))
      },
    },
  }),
}
