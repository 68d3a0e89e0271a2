/*
 * Renders the list in which a user picks where a new agent runs: machines with their runtimes
 * first, then hosted services. The selection belongs to the parent, which passes it in and hears
 * about clicks through callbacks; the whole props object travels down to the rows as `list`. What
 * the list keeps itself is which machines the user has opened or closed and which ones show all
 * their runtimes. A search filters both sections, forces the remaining machines open and hides the
 * download hint and the add button. If neither section has anything to show, one message replaces
 * the list.
 */
import type { QoderConnection } from '@quorvel/core/api/endpoints/qoder.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { QODER_PROVIDER } from '@quorvel/core/runtimes/machine-locator.ts'
import { DEFAULT_NAME as QODER_NAME } from '@quorvel/core/runtimes/qoder-connection.ts'
import { Badge, type BadgeProps } from '@quorvel/ui/components/badge.tsx'
import { Button } from '@quorvel/ui/components/button.tsx'
import { Notice } from '@quorvel/ui/components/notice.tsx'
import { Spinner } from '@quorvel/ui/components/spinner.tsx'
import { tick } from '@quorvel/ui/lib/tick-styles.ts'
import {
  ChevronRight,
  Cloud,
  Laptop,
  Lock,
  Monitor,
  SquareTerminal,
  TriangleAlert,
  type LucideIcon,
} from 'lucide-react'
import { useState, type ReactNode } from 'react'
import { ProviderIconStack } from '../../../runtimes/components/provider-icon-stack.tsx'
import { ProviderLogo } from '../../../runtimes/components/provider-logo.tsx'
import { HealthDot, useHealthLabel } from '../../../runtimes/components/runtime-health.tsx'
import { COMING_SOON_SERVICES } from '../../../runtimes/overview/coming-soon.ts'
import { useDownloadHref } from '../../../runtimes/overview/use-download-href.ts'
import { HighlightText } from '../../../search/shell/highlight-text.tsx'
import {
  filterDevice,
  harnessMatches,
  previewOptions,
  type HarnessOption,
  type MachineChoice,
  type QoderChoiceState,
  type RuntimeChoiceGroups,
} from './runtime-choice-groups.ts'

/**
 * `qoderRuntime` is left out because the row of that service is drawn from `qoder` and
 * `qoderState` instead, and its click is reported by `onSelectQoder` without an id.
 */
export interface RuntimeChoiceListProps extends Omit<RuntimeChoiceGroups, 'qoderRuntime'> {
  /** True if the application runs on a machine that can have runtimes. False in a browser. */
  localAvailable: boolean
  /** True while the runtimes of this machine are starting. */
  localStarting: boolean
  /**
   * The service has a row only if both this and `qoderState` are set and its name matches the
   * search.
   */
  qoder: QoderConnection | undefined
  qoderState: QoderChoiceState | null
  /**
   * Independent of `selectedRuntimeId`. Nothing in the list keeps the two apart, so both rows look
   * selected if the parent sets both.
   */
  qoderSelected: boolean
  /**
   * Besides marking a row, this decides which machine is open by default and which runtime can
   * show the owner warning.
   */
  selectedRuntimeId: string | null
  /**
   * The text as typed. If it is blank or has only spaces, it counts as no search.
   */
  query: string
  /**
   * Compared with the owner ids of runtimes. While it is null, a runtime with an owner on another
   * machine counts as someone else's.
   */
  currentUserId: string | null
  /** Whether the user may connect and manage the hosted service. */
  canManage: boolean
  /**
   * May return undefined. The owner is then missing from the machine's subtitle, and the warning
   * about a remote owner isn't shown.
   */
  ownerName: (userId: string) => string | undefined
  onSelect: (runtimeId: string) => void
  /**
   * Called only while the service is `ready`, because its row isn't a button in the other states.
   */
  onSelectQoder: () => void
  onConnectQoder: () => void
  onManageQoder: () => void
  onAddRemote: () => void
}

/** The number of runtimes that are visible for each machine before the user shows all. */
const SHOWN_HARNESSES = 6

/**
 * Shared by machines, runtimes, services and hints, so that their height and padding agree. Many
 * of these rows are buttons, which browsers shrink to their content and centre by default;
 * `w-full` and `text-left` undo that.
 */
const rowClass = 'flex min-h-11 w-full items-center gap-2.5 px-3.5 py-1.5 text-left focus-inset'

/** The list of machines and services on which a new agent can run. */
export function RuntimeChoiceList(props: RuntimeChoiceListProps) {
  const { local, remotes, hiddenRemoteCount, cloud, localAvailable, qoder, qoderState, query, onAddRemote } = props
  const { t } = useT('agents')
  const downloadHref = useDownloadHref()
  // Whether the user has opened or closed a machine, by its id. Stored here, because a search unmounts machines that
  // don't match.
  const [openOverrides, setOpenOverrides] = useState<Readonly<Record<string, boolean>>>({})
  // The ids of the machines that show all their runtimes. Ids are only added, so a machine stays
  // unfolded when the user closes and reopens it, until the whole list unmounts.
  const [unfolded, setUnfolded] = useState<ReadonlySet<string>>(new Set())
  const isSearching = query.trim() !== ''
  // Looks for the query anywhere in the text, ignoring case. Every string includes the empty
  // string, so without a search everything matches and the callers needn't check `isSearching`.
  const matches = (text: string) => text.toLowerCase().includes(query.trim().toLowerCase())

  // This machine goes before the remote ones. During a search, a nullish result of `filterDevice`
  // becomes `[]`, which `flatMap` flattens to nothing, so the machine disappears. Without a search
  // all machines pass, even those without runtimes.
  const machines = (local ? [local, ...remotes] : remotes).flatMap(
    (choice) => (isSearching ? filterDevice(choice, query) : choice) ?? [],
  )
  const services = cloud.filter((option) => harnessMatches(option, '', query))
  const upcoming = COMING_SOON_SERVICES.filter(({ name }) => matches(name))
  // The two explicit checks also narrow the types: TypeScript follows them through this constant,
  // so `QoderRow` below gets a connection and a state that can't be undefined or null.
  const isQoderShown = qoder !== undefined && qoderState !== null && matches(QODER_NAME)
  // Without a search the section stays even if there are no machines, because it also holds the
  // download hint and the button that adds a remote machine.
  const hasMachines = machines.length > 0 || !isSearching
  // Upcoming services are enough to show the section, but the count in its header leaves them out.
  // With two upcoming services and nothing else, the header says 0.
  const hasCloud = isQoderShown || services.length > 0 || upcoming.length > 0
  // Only a search can lead here, since `hasMachines` is true without one. Hooks must run on every
  // render, so they all stay above this return.
  if (!hasMachines && !hasCloud)
    return (
      <p className="rounded-card border border-dashed border-input px-4 py-8 text-center wrap-anywhere text-muted-foreground">
        {t(($) => $.creation_studio.runtime_step.no_match, { query })}
      </p>
    )
  // The dividers come from a selector on the direct children. Headers, machines and services are
  // therefore siblings here; a wrapper around several rows would remove the lines between them.
  return (
    <div className="overflow-hidden rounded-card border border-surface-border bg-surface [&>:not(:last-child)]:border-b">
      {hasMachines && (
        <GroupHeader
          icon={Monitor}
          title={t(($) => $.creation_studio.runtime_step.groups.machines)}
          count={machines.length}
        />
      )}
      {!localAvailable && !isSearching && (
        <div className={rowClass}>
          <span className="min-w-0 flex-1 text-muted-foreground">
            {t(($) => $.creation_studio.runtime_step.web_local_title)}
          </span>
          <Button variant="outline" size="sm" render={<a href={downloadHref} target="_blank" rel="noreferrer" />}>
            {t(($) => $.creation_studio.runtime_step.download_desktop)}
          </Button>
        </div>
      )}
      {machines.map((choice) => (
        <MachineBlock
          key={choice.machine.id}
          choice={choice}
          list={props}
          isSearching={isSearching}
          openOverride={openOverrides[choice.machine.id]}
          onOpenChange={(isOpen) => setOpenOverrides({ ...openOverrides, [choice.machine.id]: isOpen })}
          isUnfolded={unfolded.has(choice.machine.id)}
          onUnfold={() => setUnfolded(new Set([...unfolded, choice.machine.id]))}
        />
      ))}
      {!isSearching && (
        <div className={cn(rowClass, 'text-label font-normal text-muted-foreground')}>
          {hiddenRemoteCount > 0 && (
            <>
              <Lock size={14} aria-hidden className="flex-none" />
              <span className="min-w-0">
                {t(($) => $.creation_studio.runtime_step.hidden_remote, { count: hiddenRemoteCount })}
              </span>
            </>
          )}
          <Button variant="link" size="sm" className="ml-auto" onClick={onAddRemote}>
            {t(($) => $.creation_studio.runtime_step.add_remote)}
          </Button>
        </div>
      )}
      {hasCloud && (
        <GroupHeader
          icon={Cloud}
          title={t(($) => $.creation_studio.runtime_step.groups.cloud)}
          count={services.length + (isQoderShown ? 1 : 0)}
        />
      )}
      {isQoderShown && <QoderRow list={props} connection={qoder} state={qoderState} />}
      {services.map((option) => (
        <HarnessRow key={option.runtime.id} option={option} list={props} />
      ))}
      {upcoming.map(({ provider, name, vendor }) => (
        <div key={provider} aria-disabled className={cn(rowClass, 'text-muted-foreground')}>
          <RadioMark disabled />
          <ProviderLogo provider={provider} className="size-5 flex-none opacity-60 grayscale" />
          <span className="min-w-0 flex-1">
            <span className="block truncate">
              <HighlightText text={name} query={query} />
            </span>
            <span className="block truncate text-caption">
              {t(($) => $.creation_studio.runtime_step.hosted_by, { vendor })}
            </span>
          </span>
          <Badge variant="secondary">{t(($) => $.creation_studio.runtime_step.coming_soon)}</Badge>
        </div>
      ))}
    </div>
  )
}

/**
 * The count is taken after filtering, so it changes with the search. For machines it counts the
 * machines, not their runtimes.
 */
const GroupHeader = ({ icon: Icon, title, count }: { icon: LucideIcon; title: string; count: number }) => (
  <h3 className="flex h-9 items-center gap-2 bg-surface-sunken px-3.5 text-caption font-medium text-muted-foreground">
    <Icon size={14} aria-hidden />
    {title}
    <span className="font-normal tabular-nums">{count}</span>
  </h3>
)

/**
 * Only a picture of the choice. It is hidden from screen readers, which get the selection from
 * `aria-pressed` on the buttons around it. React would write a false data attribute as the text
 * "false", which a selector for the attribute's presence still matches; `|| undefined` omits the
 * attribute instead.
 */
const RadioMark = ({ checked = false, disabled = false }: { checked?: boolean; disabled?: boolean }) => (
  <span
    aria-hidden
    data-checked={checked || undefined}
    data-disabled={disabled || undefined}
    className={cn(tick, 'rounded-full')}
  >
    {checked && <span className="size-1.5 rounded-full bg-current" />}
  </span>
)

interface MachineBlockProps {
  choice: MachineChoice
  /**
   * The props of the whole list, from which the block and its rows read the selection, the query
   * and the callbacks.
   */
  list: RuntimeChoiceListProps
  /**
   * Keeps the machine open and shows every runtime in `harnesses`, whatever the user chose before.
   */
  isSearching: boolean
  /** Whether the user has opened or closed the machine. Undefined if they haven't changed it. */
  openOverride: boolean | undefined
  /**
   * Receives the state that the machine should have next, not the current one.
   */
  onOpenChange: (isOpen: boolean) => void
  /** Whether all runtimes of the machine are visible. */
  isUnfolded: boolean
  onUnfold: () => void
}

/**
 * A header button with the machine's runtimes below it. The block has no open state of its own: it
 * combines the stored choice from the list with a default and reports clicks back.
 */
function MachineBlock({ choice: { machine, harnesses }, list, isSearching, ...props }: MachineBlockProps) {
  const { t } = useT('agents')
  const healthLabel = useHealthLabel()
  const { currentUserId, selectedRuntimeId, ownerName, query } = list
  // The default for machines that the user hasn't touched: open if it is this machine or has the
  // selected runtime. It is computed on each render, so an untouched remote machine closes again
  // when the selection moves to another machine.
  const isOpenByItself = machine.isCurrent || harnesses.some(({ runtime }) => runtime.id === selectedRuntimeId)
  // A search wins over the user's choice, which wins over the default. `??` matters here: if the
  // user closes this machine, `false ?? true` stays false, while `||` would open it again.
  const isOpen = isSearching || (props.openOverride ?? isOpenByItself)
  // A search hides nothing, so a match can't end up behind the button for more runtimes. Otherwise
  // the hidden part supplies that button's count and names, and the button is absent if the part
  // is empty.
  const { shown, hidden } =
    isSearching || props.isUnfolded
      ? { shown: harnesses, hidden: [] }
      : previewOptions(harnesses, selectedRuntimeId, SHOWN_HARNESSES)

  // The owner of the first runtime stands for the whole machine. It is undefined if the machine
  // has no runtimes.
  const ownerId = harnesses[0]?.runtime.owner_id
  // Becomes the text for "you", the owner's name or a falsy value. Checking `ownerId` first keeps
  // a missing owner from being equal to a missing current user.
  const owner =
    ownerId && ownerId === currentUserId
      ? t(($) => $.creation_studio.runtime_step.owner_you)
      : ownerId && ownerName(ownerId)
  // Missing parts are dropped before joining, so no separator is left over: "Ana" and "Linux" give
  // "Ana · Linux", and "Ana" alone gives "Ana". If both are missing, the empty string hides the
  // line. This machine shows a badge instead of the subtitle.
  const subtitle = [owner, machine.deviceSummary].filter(Boolean).join(' · ')
  const Icon = machine.isCurrent ? Laptop : Monitor
  return (
    <div className="[&>:not(:last-child)]:border-b">
      <button
        type="button"
        aria-expanded={isOpen}
        onClick={() => props.onOpenChange(!isOpen)}
        className={cn(rowClass, 'min-h-14 hover:bg-surface-hover')}
      >
        <ChevronRight
          size={14}
          aria-hidden
          className={cn(
            'flex-none text-muted-foreground transition-[rotate] motion-reduce:transition-none',
            isOpen && 'rotate-90',
          )}
        />
        <span className="relative grid size-8 flex-none place-items-center rounded-sm bg-muted text-muted-foreground">
          <Icon size={16} aria-hidden />
          <HealthDot health={machine.health} className="absolute -right-0.5 -bottom-0.5 ring-2 ring-surface" />
        </span>
        <span className="min-w-0 flex-1">
          <span className="flex min-w-0 items-center gap-2">
            <span className={cn('truncate font-medium', machine.health !== 'online' && 'text-muted-foreground')}>
              <HighlightText text={machine.title} query={query} />
            </span>
            {machine.isCurrent && (
              <Badge variant="secondary">{t(($) => $.creation_studio.runtime_step.this_machine)}</Badge>
            )}
          </span>
          {!machine.isCurrent && subtitle && (
            <span className="block truncate text-caption text-muted-foreground">{subtitle}</span>
          )}
        </span>
        <span className="flex flex-none items-center gap-3 text-caption text-muted-foreground">
          <span className="flex items-center gap-3 max-sm:hidden">
            {!isOpen && <ProviderIconStack providers={harnesses.map(({ runtime }) => runtime.provider)} />}
            <span>{t(($) => $.creation_studio.runtime_step.harness_count, { count: harnesses.length })}</span>
          </span>
          <span className="flex items-center gap-1.5">
            <HealthDot health={machine.health} />
            {healthLabel(machine.health)}
          </span>
        </span>
      </button>
      {isOpen && harnesses.length === 0 && <EmptyMachineRow isStarting={machine.isCurrent && list.localStarting} />}
      {isOpen &&
        shown.map((option) => (
          <HarnessRow key={option.runtime.id} option={option} list={list} isIndented>
            <RemoteOwnerNotice option={option} isCurrentMachine={machine.isCurrent} list={list} />
          </HarnessRow>
        ))}
      {isOpen && hidden.length > 0 && (
        <button
          type="button"
          onClick={props.onUnfold}
          className={cn(rowClass, 'pl-12 text-label font-normal text-muted-foreground hover:bg-surface-hover')}
        >
          <span className="truncate">
            {t(($) => $.creation_studio.runtime_step.more_harnesses, {
              count: hidden.length,
              names: hidden.map(({ label }) => label).join(', '),
            })}
          </span>
        </button>
      )}
    </div>
  )
}

/**
 * Takes the place of the runtimes in an open machine that has none. The caller passes `isStarting`
 * only for this machine, because `localStarting` says nothing about remote ones.
 */
function EmptyMachineRow({ isStarting }: { isStarting: boolean }) {
  const { t } = useT('agents')
  return (
    <div className={cn(rowClass, 'pl-12')}>
      {isStarting ? <Spinner /> : <SquareTerminal size={16} aria-hidden className="flex-none text-muted-foreground" />}
      <span className="min-w-0">
        <span className="block">
          {isStarting
            ? t(($) => $.creation_studio.runtime_step.local_starting)
            : t(($) => $.creation_studio.runtime_step.local_empty_title)}
        </span>
        <span className="block text-caption text-muted-foreground">
          {t(($) => $.creation_studio.runtime_step.local_empty_hint)}
        </span>
      </span>
    </div>
  )
}

interface HarnessRowProps {
  option: HarnessOption
  list: RuntimeChoiceListProps
  /**
   * Set for runtimes below a machine. Hosted services are placed directly in the list and go
   * without it.
   */
  isIndented?: boolean
  /** Shown below the row. */
  children?: ReactNode
}

/**
 * Used for the runtimes of machines and for hosted services. The children are outside the button,
 * so a notice isn't part of its label or click area, but inside the box that carries the selected
 * background.
 */
function HarnessRow({ option, list, isIndented = false, children }: HarnessRowProps) {
  const { t } = useT('agents')
  const { runtime, label, version, custom } = option
  // A click only reports the id. The mark moves once the parent passes a new `selectedRuntimeId`.
  const isSelected = runtime.id === list.selectedRuntimeId
  // Every status other than `online` blocks the click. A selected runtime that goes offline keeps
  // its mark and background, since nothing here clears the selection.
  const isDisabled = runtime.status !== 'online'
  return (
    <div className={cn(isSelected && 'bg-surface-selected')}>
      <button
        type="button"
        aria-pressed={isSelected}
        disabled={isDisabled}
        onClick={() => list.onSelect(runtime.id)}
        className={cn(
          rowClass,
          isIndented && 'pl-12',
          isDisabled && 'text-muted-foreground',
          !isDisabled && !isSelected && 'hover:bg-surface-hover',
        )}
      >
        <RadioMark checked={isSelected} disabled={isDisabled} />
        <ProviderLogo provider={runtime.provider} className={cn('size-5 flex-none', isDisabled && 'opacity-50')} />
        <span className={cn('min-w-0 truncate', isSelected && 'font-medium')}>
          <HighlightText text={label} query={list.query} />
        </span>
        {custom && <Badge variant="outline">{t(($) => $.creation_studio.runtime_step.custom_badge)}</Badge>}
        {version && (
          <span className="ml-auto flex-none font-mono text-caption text-faint-foreground tabular-nums">{version}</span>
        )}
      </button>
      {children}
    </div>
  )
}

interface RemoteOwnerNoticeProps {
  option: HarnessOption
  isCurrentMachine: boolean
  list: RuntimeChoiceListProps
}

/** A warning that the selected runtime is on another person's machine. */
function RemoteOwnerNotice({ option: { runtime }, isCurrentMachine, list }: RemoteOwnerNoticeProps) {
  const { t } = useT('agents')
  // A runtime without an owner isn't foreign, and neither is one on this machine, whoever owns it.
  const isForeign = !isCurrentMachine && runtime.owner_id && runtime.owner_id !== list.currentUserId
  // Ends as the owner's name or as something falsy, so the check below covers every case without a
  // warning: not foreign, not selected or no known name. The `?? ''` is only for the type, because
  // `isForeign` already requires an owner.
  const owner = isForeign && runtime.id === list.selectedRuntimeId && list.ownerName(runtime.owner_id ?? '')
  if (!owner) return null
  return (
    <div className="pr-3.5 pb-2.5 pl-12">
      <Notice tone="warning" icon={<TriangleAlert />}>
        {t(($) => $.creation_studio.runtime_step.remote_warning, { owner })}
      </Notice>
    </div>
  )
}

/**
 * The `Record` makes the compiler demand an entry for each state. `starting` and `not_configured`
 * share their colours and are told apart by the badge's text and spinner, or by the connect
 * button.
 */
const QODER_LOOK: Record<QoderChoiceState, { dot: string; badge: BadgeProps['variant'] }> = {
  ready: { dot: 'bg-success', badge: 'success' },
  starting: { dot: 'bg-warning', badge: 'warning' },
  not_configured: { dot: 'bg-warning', badge: 'warning' },
  error: { dot: 'bg-destructive', badge: 'destructive' },
  stopped: { dot: 'bg-faint-foreground', badge: 'secondary' },
}

interface QoderRowProps {
  list: RuntimeChoiceListProps
  connection: QoderConnection
  /**
   * Never null here, because the list renders the row only after checking it.
   */
  state: QoderChoiceState
}

/**
 * Shows the service in one of two shapes with the same content: a selectable button if it is
 * ready, otherwise a plain box that may offer an action.
 */
function QoderRow({ list, connection, state }: QoderRowProps) {
  const { t } = useT('agents')
  const { qoderSelected: isSelected, canManage, query } = list
  const look = QODER_LOOK[state]
  // An error without a text falls back to the line that names the vendor. In other states
  // `lastError` is ignored, even if it is set.
  const hasFailed = state === 'error' && connection.lastError !== ''
  // True for `not_configured`, `error` and `stopped`; a starting service only needs time. Users
  // who can manage the service then get a button, the others a short text.
  const needsHelp = state !== 'ready' && state !== 'starting'
  // Shared by both shapes below. The badge is left out if the user can connect the service, as the
  // connect button then takes its place.
  const content = (
    <>
      <RadioMark checked={isSelected} disabled={state !== 'ready'} />
      <span className="relative flex-none">
        <ProviderLogo provider={QODER_PROVIDER} className="size-5" />
        <span
          aria-hidden
          className={cn('absolute -right-0.5 -bottom-0.5 size-2 rounded-full ring-2 ring-surface', look.dot)}
        />
      </span>
      <span className="min-w-0 flex-1">
        <span className={cn('block truncate', isSelected && 'font-medium')}>
          <HighlightText text={QODER_NAME} query={query} />
        </span>
        <span className={cn('block truncate text-caption', hasFailed ? 'text-destructive' : 'text-muted-foreground')}>
          {hasFailed ? connection.lastError : t(($) => $.creation_studio.runtime_step.hosted_by, { vendor: 'Qoder' })}
        </span>
      </span>
      {needsHelp && !canManage && (
        <span className="text-caption text-muted-foreground max-sm:hidden">
          {state === 'not_configured'
            ? t(($) => $.creation_studio.runtime_step.member_connect)
            : t(($) => $.creation_studio.runtime_step.member_fix)}
        </span>
      )}
      {!(state === 'not_configured' && canManage) && (
        <Badge variant={look.badge}>
          {state === 'starting' && <Spinner className="size-3 text-current" />}
          {t(($) => $.creation_studio.runtime_step.qoder_status[state])}
        </Badge>
      )}
    </>
  )
  // Only this state gives a button for the whole row. The other shape can contain a button of its
  // own, and HTML doesn't allow one button inside another.
  if (state === 'ready')
    return (
      <button
        type="button"
        aria-pressed={isSelected}
        onClick={list.onSelectQoder}
        className={cn(rowClass, isSelected ? 'bg-surface-selected' : 'hover:bg-surface-hover')}
      >
        {content}
      </button>
    )
  // `not_configured` leads to `onConnectQoder`, `error` and `stopped` lead to `onManageQoder`, and
  // `starting` offers no action.
  return (
    <div className={cn(rowClass, isSelected && 'bg-surface-selected')}>
      {content}
      {needsHelp && canManage && (
        <Button
          variant="outline"
          size="sm"
          onClick={state === 'not_configured' ? list.onConnectQoder : list.onManageQoder}
        >
          {state === 'not_configured'
            ? t(($) => $.creation_studio.runtime_step.connect)
            : t(($) => $.creation_studio.runtime_step.settings)}
        </Button>
      )}
    </div>
  )
}
