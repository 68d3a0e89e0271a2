import type { Skill } from '@quorvel/core/api/endpoints/skills.ts'
import { useFailureText } from '@quorvel/core/api/use-failure-text.ts'
import { useAuthStore } from '@quorvel/core/auth/auth-store.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { toggled } from '@quorvel/core/lib/toggled.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { runtimeLocalSkillsOptions } from '@quorvel/core/runtimes/local-skills.ts'
import { runtimeDisplayLabel, runtimeRowLabel } from '@quorvel/core/runtimes/runtime-labels.ts'
import { runtimeListOptions } from '@quorvel/core/runtimes/runtime-list.ts'
import { buildRuntimeMachines } from '@quorvel/core/runtimes/runtime-machines.ts'
import {
  canApplyConflictResolutions,
  createRuntimeSkillImport,
  pendingConflicts,
  type RuntimeLocalSkill,
  type RuntimeSkillImport,
} from '@quorvel/core/skills/runtime-skill-import.ts'
import type { AgentRuntime } from '@quorvel/core/types/runtime.ts'
import { Badge } from '@quorvel/ui/components/badge.tsx'
import { Button } from '@quorvel/ui/components/button.tsx'
import { DialogFooter } from '@quorvel/ui/components/dialog.tsx'
import { Notice } from '@quorvel/ui/components/notice.tsx'
import { Progress } from '@quorvel/ui/components/progress.tsx'
import {
  Select,
  SelectContent,
  SelectGroup,
  SelectItem,
  SelectLabel,
  SelectTrigger,
} from '@quorvel/ui/components/select.tsx'
import { Skeleton } from '@quorvel/ui/components/skeleton.tsx'
import { Spinner } from '@quorvel/ui/components/spinner.tsx'
import { useScrollFade } from '@quorvel/ui/hooks/use-scroll-fade.ts'
import { useQuery, useQueryClient } from '@tanstack/react-query'
import { Download, HardDrive, TriangleAlert } from 'lucide-react'
import { useId, useRef, useState, type ReactNode } from 'react'
import { useStore } from 'zustand'
import { CollectionPageState } from '../../layout/collection-list/collection-page-state.tsx'
import { ProviderLogo } from '../../runtimes/components/provider-logo.tsx'
import { BulkImportSummary, ResultIcon } from './bulk-import-summary.tsx'
import { ConflictResolutionPanel } from './conflict-resolution-panel.tsx'
import { SkillBrowser } from './skill-browser.tsx'

interface PanelProps {
  /** Called with the skill if exactly one was selected and its import has succeeded. */
  onImported?: (skill: Skill) => void
  onBulkDone?: () => void
}

const none: readonly AgentRuntime[] = []

/** Imports skills from one of the user's own machines into the workspace. */
export function RuntimeLocalSkillImportPanel(props: PanelProps) {
  const ws = useWorkspaceId()
  const userId = useAuthStore((state) => state.user?.id)
  const { data: runtimes = none, isPending } = useQuery(runtimeListOptions(ws))
  const offered = runtimes.filter(
    ({ runtime_mode, owner_id }) => runtime_mode === 'local' && (!userId || owner_id === userId),
  )
  const [runtimeId, setRuntimeId] = useState('')
  // The first runtime is selected automatically, but only once. If the selected runtime disappears, the user chooses
  // another one.
  const [first] = offered
  if (runtimeId === '' && first) setRuntimeId(first.id)
  return (
    <RuntimeImport
      // Resets the selected skills when the runtime changes, because another machine has other skills.
      key={runtimeId}
      {...props}
      offered={offered}
      isLoading={isPending}
      runtime={offered.find(({ id }) => id === runtimeId)}
      onRuntimeChange={setRuntimeId}
    />
  )
}

interface RuntimeImportProps extends PanelProps {
  offered: readonly AgentRuntime[]
  isLoading: boolean
  runtime: AgentRuntime | undefined
  onRuntimeChange: (runtimeId: string) => void
}

function RuntimeImport({ offered, isLoading, runtime, onRuntimeChange, onImported, onBulkDone }: RuntimeImportProps) {
  const { t } = useT('skills')
  const ws = useWorkspaceId()
  const client = useQueryClient()
  const [run] = useState(() => createRuntimeSkillImport({ runtimeId: runtime?.id ?? '', ws, client }))
  const { phase, total, completed, selectedCount, results, resolutions } = useStore(run.state)
  const isOnline = runtime?.status === 'online'
  const listing = useQuery({ ...runtimeLocalSkillsOptions(runtime?.id), enabled: isOnline })
  const skills = listing.data?.skills ?? []
  const [selectedKeys, setSelectedKeys] = useState<readonly string[]>([])
  const [edited, setEdited] = useState({ name: '', description: '' })
  const isBusy = phase === 'importing' || phase === 'resolving'
  const single = selectedKeys.length === 1 ? skills.find(({ key }) => key === selectedKeys[0]) : undefined
  const conflicts = pendingConflicts(results)
  const progress = t(($) => $.runtime_import.bulk_progress, { completed, total })

  const select = (keys: readonly string[]) => {
    setSelectedKeys(keys)
    const only = keys.length === 1 && skills.find(({ key }) => key === keys[0])
    if (only) setEdited({ name: only.name, description: only.description })
  }
  const handleBulkImport = () => {
    const chosen = skills.filter(({ key }) => selectedKeys.includes(key))
    void run.start(
      chosen.map(({ key, name, description }) => ({
        key,
        listedName: name,
        name: (chosen.length === 1 && edited.name.trim()) || name,
        description: (chosen.length === 1 && edited.description.trim()) || description,
      })),
    )
  }
  const handleDone = () => {
    const imported = results.filter(({ status }) => status === 'created' || status === 'updated')
    const [only] = imported
    if (selectedCount === 1 && imported.length === 1 && only?.skill) onImported?.(only.skill)
    else onBulkDone?.()
  }

  const footers: Record<typeof phase, ReactNode> = {
    idle: (
      <PanelFooter
        text={<IdleText selectedCount={selectedKeys.length} single={single && (edited.name.trim() || single.name)} />}
      >
        <Button
          disabled={!isOnline || selectedKeys.length === 0 || (selectedKeys.length === 1 && edited.name.trim() === '')}
          onClick={handleBulkImport}
        >
          <Download />
          {selectedKeys.length > 1
            ? t(($) => $.runtime_import.bulk_import_button, { count: selectedKeys.length })
            : t(($) => $.runtime_import.import_button)}
        </Button>
      </PanelFooter>
    ),
    importing: (
      <PanelFooter text={progress}>
        <Button variant="outline" onClick={run.cancel}>
          {t(($) => $.runtime_import.bulk_cancel_button)}
        </Button>
      </PanelFooter>
    ),
    resolving: (
      <PanelFooter text={t(($) => $.runtime_import.conflict_footer, { count: conflicts.length })}>
        <Button
          disabled={!canApplyConflictResolutions(results, resolutions)}
          onClick={() => void run.applyResolutions()}
        >
          {t(($) => $.runtime_import.conflict_apply_button)}
        </Button>
      </PanelFooter>
    ),
    done: <DoneFooter text={t(($) => $.runtime_import.bulk_complete_hint)} onDone={handleDone} />,
    cancelled: <DoneFooter text={t(($) => $.runtime_import.bulk_cancelled_hint)} onDone={handleDone} />,
  }

  return (
    <>
      <RuntimeChoice offered={offered} runtime={runtime} disabled={isBusy} onChange={onRuntimeChange} />
      <ScrollArea>
        <div
          key={phase}
          className="flex flex-col gap-3 duration-(--duration-fast) ease-out animate-in fade-in motion-reduce:animate-none"
        >
          {phase === 'importing' ? (
            <RunningImport
              text={progress}
              percent={total === 0 ? 0 : Math.round((completed / total) * 100)}
              run={run}
            />
          ) : phase === 'done' || phase === 'cancelled' ? (
            <BulkImportSummary results={results} />
          ) : phase === 'resolving' ? (
            <ConflictResolutionPanel conflicts={conflicts} run={run} />
          ) : (
            <>
              <Listing
                hasRuntimes={offered.length > 0}
                isLoading={isLoading || (isOnline && listing.isPending)}
                runtime={runtime}
                error={listing.error}
                isSupported={listing.data?.supported === true}
                skills={skills}
              >
                <SkillBrowser
                  skills={skills}
                  selectedKeys={selectedKeys}
                  edited={single && edited}
                  onEdit={setEdited}
                  onToggle={(key) => select(toggled(selectedKeys, key))}
                  onSelect={select}
                />
              </Listing>
              <p className="text-caption text-muted-foreground">{t(($) => $.runtime_import.ignored_files_hint)}</p>
            </>
          )}
        </div>
      </ScrollArea>
      {footers[phase]}
    </>
  )
}

function ScrollArea({ children }: { children: ReactNode }) {
  const area = useRef<HTMLDivElement>(null)
  const fade = useScrollFade(area)
  return (
    <div ref={area} style={fade} className="-mx-2 min-h-0 flex-1 overflow-y-auto px-2 py-0.5">
      {children}
    </div>
  )
}

const PanelFooter = ({ text, children }: { text: ReactNode; children: ReactNode }) => (
  <DialogFooter className="sm:items-center">
    <p className="mr-auto min-w-0 text-label font-normal text-pretty text-muted-foreground">{text}</p>
    {children}
  </DialogFooter>
)

function DoneFooter({ text, onDone }: { text: string; onDone: () => void }) {
  const { t } = useT('skills')
  return (
    <PanelFooter text={text}>
      <Button onClick={onDone}>{t(($) => $.runtime_import.bulk_done_button)}</Button>
    </PanelFooter>
  )
}

function IdleText({ selectedCount, single }: { selectedCount: number; single: string | undefined }) {
  const { t } = useT('skills')
  if (single)
    return (
      <>
        {t(($) => $.runtime_import.ready)} <span className="font-medium text-foreground">{single}</span>{' '}
        {t(($) => $.runtime_import.into_workspace)}
      </>
    )
  return selectedCount > 1
    ? t(($) => $.runtime_import.bulk_ready, { count: selectedCount })
    : t(($) => $.runtime_import.select_skill)
}

interface RuntimeChoiceProps {
  offered: readonly AgentRuntime[]
  runtime: AgentRuntime | undefined
  disabled: boolean
  onChange: (runtimeId: string) => void
}

function RuntimeChoice({ offered, runtime, disabled, onChange }: RuntimeChoiceProps) {
  const { t } = useT('skills')
  const currentUserId = useAuthStore((state) => state.user?.id)
  const labelId = useId()
  // Used to decide which machines are online. Doesn't need to be updated while the panel is open.
  const [now] = useState(Date.now)
  const machines = buildRuntimeMachines(offered, { now, ...(currentUserId && { currentUserId }) })
  return (
    <div
      inert={disabled}
      aria-disabled={disabled}
      className={cn('flex flex-none flex-col gap-1.5', disabled && 'opacity-50')}
    >
      <span id={labelId} className="text-label">
        {t(($) => $.runtime_import.runtime_label)}
      </span>
      <Select value={runtime?.id ?? ''} onValueChange={(id) => id && onChange(id)}>
        <SelectTrigger aria-labelledby={labelId} className="w-full" disabled={offered.length === 0}>
          <span className="flex min-w-0 items-center gap-2">
            {runtime ? (
              <>
                <ProviderLogo provider={runtime.provider} />
                <span className="truncate">{runtimeDisplayLabel(runtime)}</span>
              </>
            ) : (
              <span className="text-faint-foreground">{t(($) => $.runtime_import.runtime_placeholder)}</span>
            )}
          </span>
        </SelectTrigger>
        <SelectContent alignItemWithTrigger={false}>
          {machines.map((machine) => (
            <SelectGroup key={machine.id}>
              <SelectLabel>{machine.title}</SelectLabel>
              {machine.runtimes.map((one) => (
                <SelectItem key={one.id} value={one.id}>
                  <ProviderLogo provider={one.provider} />
                  {runtimeRowLabel(one, machine.title)}
                </SelectItem>
              ))}
            </SelectGroup>
          ))}
        </SelectContent>
      </Select>
      {runtime && (
        <div className="flex items-center gap-2 text-caption text-muted-foreground">
          <HardDrive size={14} aria-hidden className="flex-none" />
          <span className="truncate">{runtimeDisplayLabel(runtime)}</span>
          <Badge variant={runtime.status === 'online' ? 'success' : 'secondary'}>{runtime.status}</Badge>
        </div>
      )}
    </div>
  )
}

function RunningImport({ text, percent, run }: { text: string; percent: number; run: RuntimeSkillImport }) {
  const results = useStore(run.state, (state) => state.results)
  return (
    <>
      <p role="status" className="flex items-center gap-2">
        <Spinner />
        {text}
      </p>
      <Progress value={percent} aria-label={text} />
      <ul className="flex flex-col">
        {results.map(({ key, name, status }) => (
          <li key={key} className="flex h-8 items-center gap-2">
            <ResultIcon status={status} />
            <span className="truncate">{name}</span>
          </li>
        ))}
      </ul>
    </>
  )
}

interface ListingProps {
  hasRuntimes: boolean
  isLoading: boolean
  runtime: AgentRuntime | undefined
  error: Error | null
  isSupported: boolean
  skills: readonly RuntimeLocalSkill[]
  /** The list of skills. */
  children: ReactNode
}

/** Renders the list of skills or, if there is none, the reason. */
function Listing({ hasRuntimes, isLoading, runtime, error, isSupported, skills, children }: ListingProps) {
  const { t } = useT('skills')
  const failureText = useFailureText()
  const empty = (title: string, description?: string) => (
    <CollectionPageState icon={HardDrive} size="compact" title={title} description={description} />
  )
  if (!hasRuntimes && !isLoading)
    return empty(
      t(($) => $.runtime_import.no_local_runtimes_title),
      t(($) => $.runtime_import.no_local_runtimes_hint),
    )
  if (!runtime && !isLoading) return empty(t(($) => $.runtime_import.choose_runtime))
  if (runtime && runtime.status !== 'online')
    return (
      <Notice tone="warning" icon={<TriangleAlert />}>
        {t(($) => $.runtime_import.must_be_online)}
      </Notice>
    )
  if (isLoading)
    return (
      <div aria-busy className="flex flex-col gap-2">
        {[1, 2, 3].map((row) => (
          <Skeleton key={row} className="h-20 w-full rounded-card" />
        ))}
      </div>
    )
  if (error)
    return (
      <Notice tone="warning" icon={<TriangleAlert />}>
        {failureText(
          error,
          t(($) => $.runtime_import.load_failed),
        )}
      </Notice>
    )
  if (!isSupported) return <Notice icon={<HardDrive />}>{t(($) => $.runtime_import.not_supported)}</Notice>
  return skills.length === 0 ? empty(t(($) => $.runtime_import.no_skills_title)) : children
}
