import { agentListOptions } from '@quorvel/core/agents/agent-list.ts'
import { autopilotDetailOptions } from '@quorvel/core/autopilots/autopilot-queries.ts'
import { chatSessionsOptions } from '@quorvel/core/chat/chat-sessions.ts'
import { appCatalogOptions } from '@quorvel/core/connected-apps/queries.ts'
import { docDetailOptions, docTreeOptions } from '@quorvel/core/docs/doc-data.ts'
import { cachedInboxRow } from '@quorvel/core/inbox/cached-inbox-items.ts'
import { getInboxDisplayTitle } from '@quorvel/core/inbox/display-title.ts'
import { inboxKeys } from '@quorvel/core/inbox/keys.ts'
import { useCanonicalIssue } from '@quorvel/core/issues/refs/use-canonical-issue.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { TabEntityData } from '@quorvel/core/paths/tab-presentation.ts'
import type { TabSubject } from '@quorvel/core/paths/tab-subject.ts'
import { decodeRouteParam } from '@quorvel/core/paths/tab-url.ts'
import { projectDetailOptions } from '@quorvel/core/projects/project-list.ts'
import { LOCAL_MACHINE_LOCATOR, QODER_RUNTIME_LOCATOR } from '@quorvel/core/runtimes/machine-locator.ts'
import { runtimeDisplayLabel } from '@quorvel/core/runtimes/runtime-labels.ts'
import { runtimeListOptions } from '@quorvel/core/runtimes/runtime-list.ts'
import { machineTitle, runtimeMachineId } from '@quorvel/core/runtimes/runtime-machines.ts'
import { skillDetailOptions } from '@quorvel/core/skills/skill-data.ts'
import { squadListOptions } from '@quorvel/core/squads/squad-list.ts'
import type { InboxItem } from '@quorvel/core/types/inbox.ts'
import { memberListOptions } from '@quorvel/core/workspace/members.ts'
import {
  partialMatchKey,
  useQueryClient,
  type InferDataFromTag,
  type QueryClient,
  type QueryKey,
} from '@tanstack/react-query'
import { useCallback, useMemo, useSyncExternalStore } from 'react'

/** How to find a tab's record in the query cache, and what to read from it. */
interface Source {
  /** All cache entries that can contain the record have keys that start with this one. */
  key: QueryKey
  /** Must return the same reference while the cache is unchanged. */
  find: (cache: QueryClient) => unknown
  read: (found: never) => TabEntityData
}

/** Reads a tab's data from the cached response of a query. `read` picks it from the response. */
const cached = <Key extends QueryKey>(
  { queryKey: key }: { queryKey: Key },
  read: (response: InferDataFromTag<never, Key>) => TabEntityData,
): Source => ({ key, find: (cache) => cache.getQueryData(key), read })

/**
 * Reads cached data and rerenders when it changes. Unlike `useQuery` with `enabled: false` it creates no observer, so the
 * entry's garbage collection and refetching stay unaffected.
 */
function useCached(source: Source | undefined): unknown {
  const client = useQueryClient()
  const subscribe = useCallback(
    (listener: () => void) =>
      client.getQueryCache().subscribe(({ query }) => {
        if (source && partialMatchKey(query.queryKey, source.key)) listener()
      }),
    [client, source],
  )
  return useSyncExternalStore(subscribe, () => source?.find(client))
}

/** Texts for records without a name. */
interface FixedNames {
  untitledChat: string
  qoder: string
  thisMachine: string
}

function sourceFor(subject: TabSubject, ws: string, names: FixedNames): Source | undefined {
  const isIt = ({ id }: { id: string }) => 'id' in subject && id === subject.id
  switch (subject.kind) {
    case 'project':
      return cached(projectDetailOptions(ws, subject.id), (project) => ({ project }))
    case 'autopilot':
      return cached(autopilotDetailOptions(ws, subject.id), ({ autopilot }) => ({ autopilot }))
    case 'doc':
      return cached(docDetailOptions(ws, subject.id), (doc) => ({ doc }))
    case 'docFolder':
      return cached(docTreeOptions(ws), ({ folders }) => ({ docFolder: folders.find(isIt) }))
    case 'skill':
      return cached(skillDetailOptions(ws, subject.id), (skill) => ({ skill }))
    case 'app':
      return cached(appCatalogOptions(ws), ({ apps }) => ({
        app: apps.find(({ slug }) => slug === subject.slug),
      }))
    case 'actor':
      if (subject.actorType === 'agent')
        return cached(agentListOptions(ws), (agents) => ({
          actorName: agents.find(isIt)?.name,
        }))
      if (subject.actorType === 'squad')
        return cached(squadListOptions(ws), (squads) => ({
          actorName: squads.find(isIt)?.name,
        }))
      return cached(memberListOptions(ws), (members) => ({
        actorName: members.find(({ user_id }) => user_id === subject.id)?.name,
      }))
    case 'machine':
    case 'runtime': {
      const wanted = decodeRouteParam(subject.kind === 'machine' ? subject.machineId : subject.runtimeId)
      return cached(runtimeListOptions(ws), (runtimes) => {
        if (wanted === QODER_RUNTIME_LOCATOR) return { machine: { name: names.qoder } }
        if (wanted === LOCAL_MACHINE_LOCATOR) return { machine: { name: names.thisMachine } }
        const runtime = runtimes.find(({ id }) => id === wanted)
        if (runtime && subject.kind === 'runtime') return { runtime: { name: runtimeDisplayLabel(runtime) } }
        // Some links to a machine contain the id of one of its runtimes.
        const machineId = runtime ? runtimeMachineId(runtime) : wanted
        const ofMachine = runtimes.filter((other) => runtimeMachineId(other) === machineId)
        return ofMachine.length > 0 ? { machine: { name: machineTitle(ofMachine) } } : {}
      })
    }
    case 'chat':
      return cached(chatSessionsOptions(ws), (sessions) => {
        const session = sessions.find(({ id }) => id === subject.sessionId)
        return session ? { chatSessionTitle: session.title.trim() || names.untitledChat } : {}
      })
    case 'inbox': {
      const { selectedKey, view } = subject
      if (selectedKey === null) return undefined
      const isArchived = view === 'archived'
      return {
        key: isArchived ? inboxKeys.archived(ws) : inboxKeys.list(ws),
        find: (cache) => cachedInboxRow(cache, ws, selectedKey, isArchived),
        read: (item: InboxItem) =>
          item.issue_id ? {} : { inboxSelection: { kind: 'item', title: getInboxDisplayTitle(item) } },
      }
    }
    default:
      return undefined
  }
}

/**
 * Returns the cached data for a tab's title and icon. With `fetch` it also loads the tab's issue. All other
 * records are only read from the cache, which the pages fill.
 */
export function useTabEntityData(subject: TabSubject, wsId: string, fetch: boolean): TabEntityData {
  const { t: ofChat } = useT('chat')
  const { t: ofRuntimes } = useT('runtimes')
  const untitledChat = ofChat(($) => $.window.untitled)
  const qoder = ofRuntimes(($) => $.qoder.cloud_title)
  const thisMachine = ofRuntimes(($) => $.machine.this_machine)
  const source = useMemo(
    () => sourceFor(subject, wsId, { untitledChat, qoder, thisMachine }),
    [subject, wsId, untitledChat, qoder, thisMachine],
  )
  const found = useCached(source)
  const data = useMemo(() => (source && found !== undefined ? source.read(found as never) : {}), [source, found])

  const selectedKey = subject.kind === 'inbox' ? subject.selectedKey : null
  // The selected inbox row may be a notification without an issue. Snoozed rows always have one.
  const isIssue =
    subject.kind === 'issue' ||
    (subject.kind === 'inbox' && (subject.view === 'snoozed' || Boolean((found as InboxItem | undefined)?.issue_id)))
  const issueRef = subject.kind === 'issue' ? subject.id : (selectedKey ?? '')
  const { issue } = useCanonicalIssue(wsId, issueRef, { enabled: fetch && issueRef !== '' && isIssue })

  if (!issue) return data
  if (subject.kind === 'issue') return { issue }
  return selectedKey ? { inboxSelection: { kind: 'issue', identifier: issue.identifier, title: issue.title } } : data
}
