/*
 * Shows the runtimes and the hosted service as choices for a new agent and passes the chosen
 * runtime's id to the next page in the URL. Queries supply the runtimes, which are grouped by
 * machine and indexed by id. The selection stores only what was picked, and each render resolves
 * it against the current data, so a runtime that vanishes or goes offline blocks the next step. A
 * runtime named in the URL is selected once, after the first load. An event and, while the hosted
 * service starts, a timer keep the runtimes fresh.
 */
import { agentBuilderSessionListOptions } from '@quorvel/core/agents/builder/builder-sessions.ts'
import { isAdminRole } from '@quorvel/core/agents/permissions.ts'
import { refresh } from '@quorvel/core/cache/entries.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { useWSEvent } from '@quorvel/core/realtime/ws-context.ts'
import { runtimeKeys } from '@quorvel/core/runtimes/keys.ts'
import { QODER_RUNTIME_LOCATOR } from '@quorvel/core/runtimes/machine-locator.ts'
import { DEFAULT_NAME as QODER_NAME } from '@quorvel/core/runtimes/qoder-connection.ts'
import { qoderOptions } from '@quorvel/core/runtimes/qoder-queries.ts'
import { runtimeListOptions } from '@quorvel/core/runtimes/runtime-list.ts'
import { buildRuntimeMachines } from '@quorvel/core/runtimes/runtime-machines.ts'
import { isImeComposing } from '@quorvel/core/shortcuts/shortcut-target.ts'
import type { AgentRuntime } from '@quorvel/core/types/runtime.ts'
import { memberListOptions, useCurrentMember } from '@quorvel/core/workspace/members.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { InputGroupAddon } from '@quorvel/ui/components/input-group.tsx'
import { Kbd } from '@quorvel/ui/components/kbd.tsx'
import { SearchField } from '@quorvel/ui/components/search-field.tsx'
import { useQuery, useQueryClient } from '@tanstack/react-query'
import { ChevronRight } from 'lucide-react'
import { useEffect, useMemo, useRef, useState } from 'react'
import { usePageShortcut } from '../../../layout/collection-list/use-page-shortcut.ts'
import { useNavigation } from '../../../navigation/navigation-context.tsx'
import { useBackOrReplace } from '../../../navigation/use-back-or-replace.ts'
import { ConnectRemoteDialog } from '../../../runtimes/connect/connect-remote-dialog.tsx'
import type { LocalMachineProps } from '../../../runtimes/local-machine.ts'
import { RemoteRuntimeDialog } from '../../../runtimes/qoder/qoder-configuration.tsx'
import { createPathWithParams, withSquadParam } from '../create-path.ts'
import { AgentCreateShell } from '../shell/agent-create-shell.tsx'
import { CreateFlowFooter } from '../shell/create-flow-footer.tsx'
import { UnfinishedDraftsBanner } from '../shell/unfinished-drafts-banner.tsx'
import { buildRuntimeChoiceGroups, qoderChoiceState } from './runtime-choice-groups.ts'
import { RuntimeChoiceList } from './runtime-choice-list.tsx'

/**
 * The hosted service has its own kind without an id, because it is picked as a connection. Its
 * runtime is looked up on each render and may be replaced by another in the meantime.
 */
type RuntimeSelection = { kind: 'runtime'; runtimeId: string } | { kind: 'qoder' } | null

/** How often to check whether the hosted service's runtime is online. There is no event for it. */
const QODER_REGISTER_POLL_MS = 3000

/**
 * One shared array, because it is a dependency of the groups' memo. A new `[]` on each render
 * would rebuild the groups as long as there is no data.
 */
const noRuntimes: AgentRuntime[] = []
const noSessions: never[] = []

/** The first step of creating an agent, in which the user selects its runtime. */
export function ChooseRuntimePage({
  localDaemonId,
  localMachineName,
  hasLocalMachine = false,
  bootstrapping = false,
}: LocalMachineProps) {
  const { t } = useT('agents')
  const ws = useWorkspaceId()
  const paths = useWorkspacePaths()
  const client = useQueryClient()
  const { push, searchParams } = useNavigation()
  const backOrReplace = useBackOrReplace()
  // Passed on both to a resumed draft and to the next page, so the new agent keeps its squad.
  const squadId = searchParams.get('squad')
  // A wish only: it takes effect if the loaded list offers this runtime to the user.
  const wantedRuntimeId = searchParams.get('runtime')

  const { userId, role } = useCurrentMember(ws)
  const { data: runtimes = noRuntimes, dataUpdatedAt, isPending } = useQuery(runtimeListOptions(ws))
  const { data: members } = useQuery(memberListOptions(ws))
  const { data: qoder } = useQuery(qoderOptions(ws))
  // Always refetches the drafts. The server sends no events for them, and another window may have finished one.
  const { data: sessions = noSessions } = useQuery(agentBuilderSessionListOptions(ws))

  // The time of the last fetch serves as the clock. It stays the same between renders, so the memo
  // holds, and it moves on with each successful fetch, even if the runtimes themselves are
  // unchanged.
  const groups = useMemo(() => {
    const machines = buildRuntimeMachines(runtimes, {
      now: dataUpdatedAt,
      ...(localDaemonId && { localDaemonId }),
      ...(localMachineName && { localMachineName }),
      ...(userId && { currentUserId: userId }),
      ensureLocalMachine: hasLocalMachine,
    })
    return buildRuntimeChoiceGroups(machines, userId)
  }, [runtimes, dataUpdatedAt, localDaemonId, localMachineName, userId, hasLocalMachine])
  // Translated outside the memo, so that the dependency is a plain string that changes only with
  // the text.
  const cloudPlace = t(($) => $.creation_studio.runtime_step.groups.cloud)
  // Finds an option and its place by runtime id. The groups contain only runtimes that the user
  // may use, and the hosted one is kept apart, so neither a locked runtime nor the hosted one can
  // be found here.
  const options = useMemo(() => {
    const machines = groups.local ? [groups.local, ...groups.remotes] : groups.remotes
    const places = [
      ...machines.map(({ machine, harnesses }) => ({ place: machine.title, harnesses })),
      { place: cloudPlace, harnesses: groups.cloud },
    ]
    return new Map(
      places.flatMap(({ place, harnesses }) =>
        harnesses.map((option) => [option.runtime.id, { option, place }] as const),
      ),
    )
  }, [groups, cloudPlace])
  const { qoderRuntime } = groups
  // Null until the connection has loaded, and also if the server doesn't offer the service. An
  // online connection alone isn't 'ready', since its runtime must be online too.
  const qoderState = qoder ? qoderChoiceState(qoder, qoderRuntime?.status === 'online') : null

  const [selection, setSelection] = useState<RuntimeSelection>(null)
  const [query, setQuery] = useState('')
  const [dialog, setDialog] = useState<'machine' | 'qoder'>()

  // Makes the preselection happen once. Without it, the state updates during rendering would
  // repeat endlessly, and a user could never undo the preselected runtime.
  const [isSeeded, setSeeded] = useState(false)
  if (!isSeeded && !isPending) {
    setSeeded(true)
    // Tested before the options, which don't contain the hosted runtime. An id that matches
    // neither leaves the selection empty.
    if (wantedRuntimeId && wantedRuntimeId === qoderRuntime?.id) setSelection({ kind: 'qoder' })
    else if (wantedRuntimeId && options.has(wantedRuntimeId))
      setSelection({ kind: 'runtime', runtimeId: wantedRuntimeId })
  }

  // True after the user has connected the hosted service on this page. Its runtime is selected as soon as it is ready.
  const [selectsQoderWhenReady, setSelectsQoderWhenReady] = useState(false)
  // The flag is reset in the same pass that selects, or the render would loop. An error or a stop
  // also resets it, so that a later recovery doesn't override what the user has picked by then.
  // Any other state keeps waiting, including 'not_configured', which remains until the new
  // connection has been fetched.
  if (selectsQoderWhenReady && qoderState === 'ready') {
    setSelectsQoderWhenReady(false)
    setSelection({ kind: 'qoder' })
  } else if (selectsQoderWhenReady && (qoderState === 'error' || qoderState === 'stopped'))
    setSelectsQoderWhenReady(false)

  // A daemon that registers while the page is open, for example after the dialog for a remote
  // machine, appears without a reload.
  useWSEvent('daemon:register', () => refresh(client, runtimeKeys.all(ws)))
  const isQoderStarting = qoderState === 'starting'
  // Polls only in the 'starting' state. The cleanup stops the timer when that state ends, the
  // workspace changes or the page closes.
  useEffect(() => {
    if (!isQoderStarting) return undefined
    const timer = setInterval(() => refresh(client, runtimeKeys.all(ws)), QODER_REGISTER_POLL_MS)
    return () => clearInterval(timer)
  }, [isQoderStarting, client, ws])

  const searchField = useRef<HTMLInputElement>(null)
  usePageShortcut(searchField, (event) => {
    if (event.key !== '/') return
    // Keeps the slash out of the search field, which receives the focus on the next line.
    event.preventDefault()
    searchField.current?.focus()
  })

  const selectedRuntimeId = selection?.kind === 'runtime' ? selection.runtimeId : null
  // Undefined if the runtime has disappeared from the options after a refresh. The selection
  // itself remains, so the choice is back if the runtime returns.
  const selected = selectedRuntimeId === null ? undefined : options.get(selectedRuntimeId)
  const forwardRuntime =
    selection?.kind === 'qoder' ? (qoderState === 'ready' ? qoderRuntime : undefined) : selected?.option.runtime
  // An offline runtime can be selected, for example through the URL, but it gives no id here, and
  // without an id the button for the next step is disabled.
  const forwardRuntimeId = forwardRuntime?.status === 'online' ? forwardRuntime.id : undefined
  // Independent of whether the user can go on. The runtime 'claude' on the machine 'desk' reads
  // 'claude · desk'.
  const summary = selection?.kind === 'qoder' ? QODER_NAME : selected && `${selected.option.label} · ${selected.place}`
  const leave = () => backOrReplace(paths.agents())
  // Picking the selected choice again clears the selection.
  const toggle = (next: Exclude<RuntimeSelection, null>, isSelected: boolean) => setSelection(isSelected ? null : next)
  return (
    <AgentCreateShell
      title={squadId ? t(($) => $.creation_studio.squad_title) : t(($) => $.creation_studio.title)}
      step={t(($) => $.creation_studio.steps.runtime)}
      stepIndex={1}
      onClose={leave}
    >
      <div data-tab-scroll-root="" className="min-h-0 flex-1 overflow-y-auto">
        <div className="mx-auto flex max-w-2xl flex-col gap-4 px-5 py-8">
          <div className="flex flex-wrap items-center justify-between gap-x-6 gap-y-3">
            <h2 className="text-title">{t(($) => $.creation_studio.runtime_step.title)}</h2>
            <SearchField
              ref={searchField}
              type="search"
              label={t(($) => $.creation_studio.runtime_step.search_placeholder)}
              value={query}
              onValueChange={setQuery}
              onKeyDown={(event) => {
                // Escape clears the text only if there is some, and not while an input method is
                // composing, where the key belongs to that method. In the other cases the event
                // travels on to outer handlers.
                if (event.key !== 'Escape' || query === '' || isImeComposing(event.nativeEvent)) return
                // Otherwise the same key press would also reach handlers further out, in addition
                // to clearing the search.
                event.stopPropagation()
                setQuery('')
              }}
              className="w-full sm:w-80"
            >
              <InputGroupAddon align="inline-end">
                <Kbd compact aria-hidden>
                  /
                </Kbd>
              </InputGroupAddon>
            </SearchField>
          </div>
          <UnfinishedDraftsBanner
            sessions={sessions}
            onResume={(sessionId) => push(withSquadParam(paths.newAgentAiSession(sessionId), squadId))}
          />
          <RuntimeChoiceList
            {...groups}
            localAvailable={hasLocalMachine}
            localStarting={bootstrapping}
            qoder={qoder}
            qoderState={qoderState}
            qoderSelected={selection?.kind === 'qoder'}
            selectedRuntimeId={selectedRuntimeId}
            query={query}
            currentUserId={userId}
            canManage={isAdminRole(role)}
            ownerName={(ownerId) => members?.find(({ user_id }) => user_id === ownerId)?.name}
            onSelect={(runtimeId) => toggle({ kind: 'runtime', runtimeId }, runtimeId === selectedRuntimeId)}
            onSelectQoder={() => toggle({ kind: 'qoder' }, selection?.kind === 'qoder')}
            onConnectQoder={() => setDialog('qoder')}
            onManageQoder={() => push(paths.runtimeDetail(QODER_RUNTIME_LOCATOR))}
            onAddRemote={() => setDialog('machine')}
          />
        </div>
      </div>
      <CreateFlowFooter
        stepIndex={1}
        status={
          summary && (
            <span className="min-w-0 truncate max-sm:hidden">
              {t(($) => $.creation_studio.runtime_step.footer_selected)}{' '}
              <strong className="font-medium text-foreground">{summary}</strong>
            </span>
          )
        }
      >
        <Button variant="ghost" onClick={leave}>
          {t(($) => $.creation_studio.runtime_step.cancel)}
        </Button>
        <Button
          disabled={forwardRuntimeId === undefined}
          onClick={() =>
            push(createPathWithParams(paths.newAgentManual(), { squad: squadId, runtime: forwardRuntimeId ?? null }))
          }
        >
          {t(($) => $.creation_studio.runtime_step.next)}
          <ChevronRight />
        </Button>
      </CreateFlowFooter>
      {dialog === 'machine' && <ConnectRemoteDialog onClose={() => setDialog(undefined)} />}
      {dialog === 'qoder' && (
        <RemoteRuntimeDialog onClose={() => setDialog(undefined)} onConnected={() => setSelectsQoderWhenReady(true)} />
      )}
    </AgentCreateShell>
  )
}
