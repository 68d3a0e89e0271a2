import { refresh } from '../cache/entries.ts'
import { channelKeys } from '../channels/channel-keys.ts'
import { composioToolkitsKey, connectedAppsKeys } from '../connected-apps/keys.ts'
import type { RealtimeFamily } from './family.ts'

/** What agents ask to do in connected apps, which apps they have, and the chat platforms that reach them. */
export const connectedAppEvents: RealtimeFamily = {
  inWorkspace: (ws) => [connectedAppsKeys.all(ws), channelKeys.all(ws)],
  everywhere: [composioToolkitsKey()],

  attach: ({ cache }) => ({
    inBurst: {
      'app_request:*': ({ issue_id }: { issue_id?: string }, { ws }) => {
        if (!ws) return
        refresh(cache, connectedAppsKeys.requests(ws))
        // It lists the open requests for team accounts.
        refresh(cache, connectedAppsKeys.overview(ws))
        if (issue_id) refresh(cache, connectedAppsKeys.issueCalls(ws, issue_id))
      },
      // A save replaces an agent's whole app list. Built from an outdated copy, it would remove what somebody else has added.
      'agent:*': (_event, { ws }) => {
        if (!ws) return
        refresh(cache, connectedAppsKeys.overview(ws))
        refresh(cache, connectedAppsKeys.allAgentApps(ws))
      },
    },
  }),
}
