import type { QueryKey } from '@tanstack/react-query'
import { autopilotKeys } from '../autopilots/keys.ts'
import { refresh } from '../cache/entries.ts'
import { issueStatusKeys } from '../issue-statuses/keys.ts'
import { issueWorkflowKeys } from '../issue-workflows/keys.ts'
import { issueKeys } from '../issues/keys.ts'
import { issueViewKeys } from '../issues/side-keys.ts'
import { labelKeys } from '../labels/keys.ts'
import { pinKeys } from '../pins/keys.ts'
import { projectKeys } from '../projects/keys.ts'
import { invalidateProjectProgress } from '../projects/refreshes.ts'
import { propertyKeys } from '../properties/keys.ts'
import { quickActionKeys } from '../quick-actions/keys.ts'
import { cloudRuntimeKeys, runtimeKeys, runtimeProfileKeys } from '../runtimes/keys.ts'
import { workspaceKeys } from '../workspace/keys.ts'
import type { RealtimeFamily } from './family.ts'

const isGroupedByStatus = (key: QueryKey) => (key[5] as { kind?: string } | null | undefined)?.kind === 'status'

/** Settings and catalogs of a workspace that change rarely, so they are refetched completely. */
export const catalogEvents: RealtimeFamily = {
  inWorkspace: (ws) => [
    projectKeys.all(ws),
    labelKeys.all(ws),
    propertyKeys.all(ws),
    issueStatusKeys.all(ws),
    issueWorkflowKeys.all(ws),
    autopilotKeys.all(ws),
    runtimeKeys.all(ws),
    runtimeProfileKeys.all(ws),
    cloudRuntimeKeys.all(ws),
    quickActionKeys.all(ws),
    pinKeys.all(ws),
  ],

  attach({ cache }) {
    /** Returns a handler that refetches these query families for the event's workspace. */
    const changes =
      (...families: ((ws: string) => readonly unknown[])[]) =>
      (_event: never, { ws }: { ws: string | null }) => {
        if (ws) for (const family of families) refresh(cache, family(ws))
      }

    return {
      inBurst: {
        // Refetches all issues, because those of a project that has become private must disappear.
        'project:*': changes(projectKeys.all, issueWorkflowKeys.all, issueKeys.all, issueViewKeys.all),
        'label:*': (_event, { ws }) => {
          if (!ws) return
          invalidateProjectProgress(cache, ws)
          for (const { all } of [labelKeys, issueKeys]) refresh(cache, all(ws))
          refresh(cache, workspaceKeys.agents(ws))
          refresh(cache, workspaceKeys.skills(ws))
        },
        'issue_status:*': (_event, { ws }) => {
          if (!ws) return
          refresh(cache, issueStatusKeys.all(ws))
          refresh(cache, issueWorkflowKeys.all(ws))
          refresh(cache, [...issueKeys.tableAll(ws), 'groups'], { only: isGroupedByStatus })
        },
        'issue_workflow:*': changes(issueWorkflowKeys.all),
        'property:*': changes(propertyKeys.all),
        'quick_action:*': changes(quickActionKeys.all),
        // Quick actions, timelines and the briefs of squads contain names of agents.
        'agent:*': changes(quickActionKeys.all, issueKeys.timelineAll, workspaceKeys.squads),
        // Sent only to the owner of the pins, for their other windows.
        'pin:*': changes(pinKeys.all),
        'issue_view:*': changes(issueViewKeys.all),
        // Agents contain a list of their skills.
        'skill:*': changes(workspaceKeys.skills, workspaceKeys.agents),
        'squad:*': changes(workspaceKeys.squads, quickActionKeys.all),
        'autopilot:*': changes(autopilotKeys.all),
        'daemon:register': changes(runtimeKeys.all),
      },
    }
  },
}
