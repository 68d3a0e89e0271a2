import type { ApiClient } from '@quorvel/core/api/client.ts'
import { autopilotKeys } from '@quorvel/core/autopilots/keys.ts'
import { chatKeys } from '@quorvel/core/chat/keys.ts'
import { connectedAppsKeys } from '@quorvel/core/connected-apps/keys.ts'
import { docKeys } from '@quorvel/core/docs/doc-data.ts'
import { cachedInboxRow } from '@quorvel/core/inbox/cached-inbox-items.ts'
import { getInboxDisplayTitle } from '@quorvel/core/inbox/display-title.ts'
import { useCanonicalIssue } from '@quorvel/core/issues/refs/use-canonical-issue.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { TabEntityData } from '@quorvel/core/paths/tab-presentation.ts'
import type { TabSubject } from '@quorvel/core/paths/tab-subject.ts'
import { decodeRouteParam } from '@quorvel/core/paths/tab-url.ts'
import { projectKeys } from '@quorvel/core/projects/keys.ts'
import { runtimeKeys } from '@quorvel/core/runtimes/keys.ts'
import { LOCAL_MACHINE_LOCATOR, QODER_RUNTIME_LOCATOR } from '@quorvel/core/runtimes/machine-locator.ts'
import { runtimeDisplayLabel } from '@quorvel/core/runtimes/runtime-labels.ts'
import { machineTitle, runtimeMachineId } from '@quorvel/core/runtimes/runtime-machines.ts'
import { skillKeys } from '@quorvel/core/skills/skill-data.ts'
import type { InboxItem } from '@quorvel/core/types/inbox.ts'
import { workspaceKeys } from '@quorvel/core/workspace/keys.ts'
import { hashKey, type QueryClient, type QueryKey } from '@tanstack/react-query'
import { useMemo } from 'react'
import { useCached } from './use-cached.ts'

/** How to find a tab's record in the query cache and what to read from it. */
interface Source {
  find: (cache: QueryClient) => unknown
  read: (found: never) => TabEntityData
}

/** Reads the response of the API method `method` from the cache entry `key`. */
const cachedResponse = <Method extends keyof ApiClient>(
  _method: Method,
  key: QueryKey,
  read: (answer: ApiClient[Method] extends (...args: never) => Promise<infer Answer> ? Answer : never) => TabEntityData,
): Source => {
  const hash = hashKey(key)
  return { find: (cache) => cache.getQueryCache().get(hash)?.state.data, read }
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
      return cachedResponse('getProject', projectKeys.detail(ws, subject.id), (project) => ({ project }))
    case 'autopilot':
      return cachedResponse('getAutopilot', autopilotKeys.detail(ws, subject.id), ({ autopilot }) => ({ autopilot }))
    case 'doc':
      return cachedResponse('getDoc', docKeys.detail(ws, subject.id), (doc) => ({ doc }))
    case 'docFolder':
      return cachedResponse('listDocTree', docKeys.tree(ws), ({ folders }) => ({ docFolder: folders.find(isIt) }))
    case 'skill':
      return cachedResponse('getSkill', skillKeys.one(ws, subject.id), (skill) => ({ skill }))
    case 'app':
      return cachedResponse('listAppCatalog', connectedAppsKeys.catalog(ws), ({ apps }) => ({
        app: apps.find(({ slug }) => slug === subject.slug),
      }))
    case 'actor':
      if (subject.actorType === 'agent')
        return cachedResponse('listAgents', workspaceKeys.agents(ws), (agents) => ({
          actorName: agents.find(isIt)?.name,
        }))
      if (subject.actorType === 'squad')
        return cachedResponse('listSquads', workspaceKeys.squads(ws), (squads) => ({
          actorName: squads.find(isIt)?.name,
        }))
      return cachedResponse('listMembers', workspaceKeys.members(ws), (members) => ({
        actorName: members.find(({ user_id }) => user_id === subject.id)?.name,
      }))
    case 'machine':
    case 'runtime': {
      const wanted = decodeRouteParam(subject.kind === 'machine' ? subject.machineId : subject.runtimeId)
      return cachedResponse('listRuntimes', runtimeKeys.list(ws), (runtimes) => {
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
      return cachedResponse('listChatSessions', chatKeys.sessions(ws), (sessions) => {
        const session = sessions.find(({ id }) => id === subject.sessionId)
        return session ? { chatSessionTitle: session.title.trim() || names.untitledChat } : {}
      })
    case 'inbox': {
      const { selectedKey, view } = subject
      if (selectedKey === null) return undefined
      return {
        find: (cache) => cachedInboxRow(cache, ws, selectedKey, view === 'archived'),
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
  const found = useCached(source?.find)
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
