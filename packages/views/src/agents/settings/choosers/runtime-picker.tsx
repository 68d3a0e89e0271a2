/*
 * Lets the user move an agent to another runtime in two steps, first the machine and then a
 * runtime on it. The runtimes are grouped into machines twice, for the current user and for
 * everyone, and the scope and the machine id in the state decide which list is visible. Opening
 * the popup sets both from the current value. Choosing a runtime closes the popup and passes the
 * id to the caller, which owns the value.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import { isRuntimeUsableForUser } from '@quorvel/core/runtimes/runtime-access.ts'
import { runtimeRowLabel } from '@quorvel/core/runtimes/runtime-labels.ts'
import { buildRuntimeMachines, type RuntimeMachine } from '@quorvel/core/runtimes/runtime-machines.ts'
import type { AgentRuntime } from '@quorvel/core/types/runtime.ts'
import type { Member } from '@quorvel/core/types/workspace.ts'
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { SegmentedToggle } from '@quorvel/ui/components/segmented.tsx'
import { ChevronLeft, ChevronRight, Monitor } from 'lucide-react'
import { useMemo, useState } from 'react'
import { PickerItem } from '../../../pickers/picker-item.tsx'
import { rowsIn } from '../../../pickers/picker-rows.ts'
import { ProviderLogo } from '../../../runtimes/components/provider-logo.tsx'
import { MACHINE_PROVIDER_PREVIEW } from './chip-class.ts'
import { CloudBadge, OwnerLine, PrivateBadge, RuntimeDot } from './runtime-marks.tsx'
import { handOn, SettingPicker, type SettingPickerLook } from './setting-picker.tsx'

export interface RuntimePickerProps extends SettingPickerLook {
  /**
   * If this is missing or matches none of `runtimes`, the picker shows its text for no runtime.
   */
  value: string | null | undefined
  /** The runtimes to which the agent can be moved. */
  runtimes: readonly AgentRuntime[]
  /**
   * Used only to find owners by user id. An owner who isn't in the list is simply not shown.
   */
  members: readonly Member[]
  /**
   * If null, ownership can't be determined, and both scopes contain all machines.
   */
  currentUserId: string | null
  /** Saves the selected runtime. It may return a promise. The caller must show errors. */
  onChange: (id: string) => unknown
}

type Whose = 'mine' | 'all'

/**
 * The picker for an existing agent's runtime. The user first selects a machine and then one of its runtimes, because
 * all runtimes of a machine contain its name.
 */
export function RuntimePicker({ value, runtimes, members, currentUserId, onChange, ...look }: RuntimePickerProps) {
  const { t } = useT('agents')
  const [open, setOpen] = useState(false)
  const [whose, setWhose] = useState<Whose>('mine')
  // Selects the step: undefined shows the machines, and an id shows the runtimes of that machine.
  const [machineId, setMachineId] = useState<string>()
  const machines = useMachines(runtimes, currentUserId)
  const chosen = runtimes.find(({ id }) => id === value)
  const machineTitle = chosen && machineOf(machines.all, chosen.id)?.title
  const runtimeLabel = chosen && runtimeRowLabel(chosen, machineTitle ?? '')
  // Avoids showing the same name twice. A runtime labelled "Tool A" on the machine "desk" gives
  // "Tool A · desk", but if the label is already "desk", the result is just "desk".
  const extraTitle = machineTitle && machineTitle !== runtimeLabel ? machineTitle : undefined
  const name = [runtimeLabel, extraTitle].filter(Boolean).join(' · ')
  const status = chosen?.status === 'online' ? t(($) => $.pickers.runtime_online) : t(($) => $.pickers.runtime_offline)

  // Prepares the view on opening only. On closing, the scope and the machine stay as they are, so
  // the content isn't replaced while the popup disappears.
  const handleOpenChange = (next: boolean) => {
    setOpen(next)
    if (!next) return
    // A runtime without an owner also counts as foreign here, because the list for "mine" contains
    // only runtimes whose owner is the current user.
    const isForeign = chosen && currentUserId && chosen.owner_id !== currentUserId
    // Kept in a local variable because `whose` still has its old value in this call, even after
    // `setWhose`. The lookups below must use the new scope.
    const shown = isForeign ? 'all' : whose
    setWhose(shown)
    const only = machines[shown].length === 1 ? machines[shown][0] : undefined
    // Opens the machine of the current runtime directly. Without a current runtime, the first step
    // is skipped if there is just one machine; with two or more, the id is undefined and the
    // machines are listed.
    setMachineId((chosen ? machineOf(machines[shown], chosen.id) : only)?.id)
  }
  // Looked up again on each render, so if the machine disappears from the data while the popup is
  // open, the view falls back to the list of machines.
  const machine = machines[whose].find(({ id }) => id === machineId)
  const hasForeign = runtimes.some(({ owner_id }) => owner_id && owner_id !== currentUserId)
  // The two lists below have different keys, so React mounts a new element at each step and calls
  // the focus function again. With a shared element, the ref wouldn't fire and the focus would be
  // lost.
  return (
    <SettingPicker
      {...look}
      label={t(($) => $.inspector.prop_runtime)}
      hint={chosen ? t(($) => $.pickers.runtime_tooltip, { name, status }) : t(($) => $.pickers.runtime_tooltip_none)}
      icon={chosen ? <ProviderLogo provider={chosen.provider} /> : <Monitor />}
      value={
        <span className="flex min-w-0 items-center gap-1.5">
          {look.variant !== 'field' &&
            (chosen ? (
              <ProviderLogo provider={chosen.provider} className="size-3.5 flex-none" />
            ) : (
              <Monitor size={14} className="flex-none" />
            ))}
          <span className="truncate">
            {runtimeLabel ?? t(($) => $.pickers.runtime_none)}
            {extraTitle && <span className="text-muted-foreground"> · {extraTitle}</span>}
          </span>
          {chosen && <RuntimeDot status={chosen.status} />}
        </span>
      }
      open={open}
      onOpenChange={handleOpenChange}
      header={
        machine ? (
          <div className="flex min-w-0 items-center gap-1">
            <IconButton
              label={t(($) => $.pickers.runtime_back_to_machines)}
              size="icon-xs"
              onClick={() => setMachineId(undefined)}
            >
              <ChevronLeft />
            </IconButton>
            <span className="min-w-0 flex-1 truncate text-label">{machine.title}</span>
            <OnlineCount machine={machine} />
          </div>
        ) : (
          hasForeign && (
            <SegmentedToggle
              value={whose}
              onChange={setWhose}
              label={t(($) => $.inspector.prop_runtime)}
              options={[
                ['mine', t(($) => $.scope.mine)],
                ['all', t(($) => $.scope.all)],
              ]}
            />
          )
        )
      }
    >
      {machine ? (
        <div key={machine.id} role="presentation" ref={focusRowAfterStep}>
          {machine.runtimes.map((runtime) => (
            <RuntimeItem
              key={runtime.id}
              runtime={runtime}
              label={runtimeRowLabel(runtime, machine.title)}
              owner={members.find(({ user_id }) => user_id === runtime.owner_id)}
              isUsable={isRuntimeUsableForUser(runtime, currentUserId)}
              selected={runtime.id === value}
              onClick={() => {
                // The popup closes without waiting for the save. Selecting the current runtime
                // again only closes it and doesn't call `onChange`.
                setOpen(false)
                if (runtime.id !== value) void handOn(onChange, runtime.id)
              }}
            />
          ))}
        </div>
      ) : machines[whose].length === 0 ? (
        <p className="px-2 py-3 text-center text-label font-normal text-muted-foreground">
          {t(($) => $.pickers.runtime_empty)}
        </p>
      ) : (
        <div key="machines" role="presentation" ref={focusRowAfterStep}>
          {machines[whose].map((entry) => (
            <MachineItem
              key={entry.id}
              machine={entry}
              members={members}
              holdsChosen={entry.runtimes.some(({ id }) => id === value)}
              onClick={() => setMachineId(entry.id)}
            />
          ))}
        </div>
      )}
    </SettingPicker>
  )
}

/**
 * Focuses a row of the new list. The element that had the focus was unmounted with the previous list, so the arrow keys
 * would otherwise do nothing.
 */
function focusRowAfterStep(list: HTMLElement | null): void {
  // React passes null when the list unmounts. The browser moves the focus to the body when the
  // focused element is removed; if the focus is anywhere else, it must not be taken away.
  if (!list || document.activeElement !== document.body) return
  // Prefers the selected row and otherwise takes the first. An empty list leaves the focus
  // unchanged.
  const rows = rowsIn(list)
  ;(rows.find((row) => row.ariaSelected === 'true') ?? rows[0])?.focus()
}

function useMachines(runtimes: readonly AgentRuntime[], currentUserId: string | null): Record<Whose, RuntimeMachine[]> {
  // Passing the function itself makes React call it once, on mount. A new time on each render
  // would change the memo's dependencies and rebuild the machines every time.
  const [now] = useState(Date.now)
  return useMemo(() => {
    const machinesOf = (some: readonly AgentRuntime[]) =>
      buildRuntimeMachines(some, { now, ...(currentUserId && { currentUserId }) })
    const all = machinesOf(runtimes)
    if (!currentUserId) return { all, mine: all }
    // Filters the runtimes before grouping, not the finished machines. If one of three runtimes on
    // a shared machine belongs to the user, the machine in "mine" therefore holds just that one.
    return { all, mine: machinesOf(runtimes.filter(({ owner_id }) => owner_id === currentUserId)) }
  }, [runtimes, currentUserId, now])
}

/**
 * Returns undefined if no machine in the given scope contains the runtime.
 */
const machineOf = (machines: readonly RuntimeMachine[], runtimeId: string) =>
  machines.find((machine) => machine.runtimes.some(({ id }) => id === runtimeId))

function OnlineCount({ machine: { onlineCount, runtimes } }: { machine: RuntimeMachine }) {
  const { t } = useT('agents')
  return (
    <span className="flex-none text-caption font-normal text-faint-foreground tabular-nums">
      {t(($) => $.create_dialog.runtime_group_online, { online: onlineCount, total: runtimes.length })}
    </span>
  )
}

interface MachineItemProps {
  machine: RuntimeMachine
  members: readonly Member[]
  holdsChosen: boolean
  onClick: () => void
}

function MachineItem({ machine, members, holdsChosen, onClick }: MachineItemProps) {
  const { title, mode, runtimes, providerNames } = machine
  // Runtimes without an owner are skipped, and the set merges repeated ids.
  const ownerIds = new Set(runtimes.flatMap(({ owner_id }) => owner_id || []))
  // An owner is named only if it is unambiguous: the owners A, A and none give A, while A and B
  // give no owner line.
  const owner = ownerIds.size === 1 ? members.find(({ user_id }) => ownerIds.has(user_id)) : undefined
  // Two more providers than the preview allows are shown as "+2". Zero or a negative number shows
  // nothing.
  const hiddenCount = providerNames.length - MACHINE_PROVIDER_PREVIEW
  return (
    <PickerItem selected={holdsChosen} onClick={onClick}>
      <span className="flex min-w-0 flex-1 flex-col">
        <span className="flex min-w-0 items-center gap-1.5">
          <span className="truncate">{title}</span>
          <CloudBadge mode={mode} />
        </span>
        <span className="flex min-w-0 items-center gap-1 text-caption text-muted-foreground">
          {owner && <OwnerLine owner={owner} />}
          {owner && providerNames.length > 0 && <span>·</span>}
          {providerNames.slice(0, MACHINE_PROVIDER_PREVIEW).map((provider) => (
            <ProviderLogo key={provider} provider={provider} className="size-3 flex-none" />
          ))}
          {hiddenCount > 0 && <span className="tabular-nums">{`+${hiddenCount}`}</span>}
        </span>
      </span>
      <OnlineCount machine={machine} />
      <ChevronRight size={14} aria-hidden className="flex-none text-muted-foreground" />
    </PickerItem>
  )
}

interface RuntimeItemProps {
  runtime: AgentRuntime
  label: string
  owner: Member | undefined
  /**
   * If false, the runtime stays in the list but is disabled and gets the private badge.
   */
  isUsable: boolean
  selected: boolean
  onClick: () => void
}

function RuntimeItem({ runtime, label, owner, isUsable, selected, onClick }: RuntimeItemProps) {
  const { t } = useT('agents')
  // Parts that don't apply are falsy and are filtered out before joining, so the tooltip has no
  // stray separators.
  const facts = [
    label,
    owner && t(($) => $.pickers.runtime_owned_by, { name: owner.name }),
    runtime.status === 'online' ? t(($) => $.pickers.runtime_online) : t(($) => $.pickers.runtime_offline),
    !isUsable && t(($) => $.create_dialog.runtime_private_locked_tooltip),
  ]
  return (
    <PickerItem selected={selected} disabled={!isUsable} tooltip={facts.filter(Boolean).join(' · ')} onClick={onClick}>
      <ProviderLogo provider={runtime.provider} className="size-4 flex-none" />
      <span className="truncate">{label}</span>
      <CloudBadge mode={runtime.runtime_mode} />
      {!isUsable && <PrivateBadge />}
      <span className="ml-auto flex-none">
        <RuntimeDot status={runtime.status} />
      </span>
    </PickerItem>
  )
}
