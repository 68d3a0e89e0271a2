/*
 * Lets the user pick the runtime for an agent from a list grouped by machine, with a filter for
 * their own runtimes or everyone's. The runtimes are filtered and ranked first, then grouped into
 * machines, then narrowed by the search text. The parent owns the selected id, and this code
 * reports changes to it. With automatic selection on, an effect fills an empty selection from the
 * filtered list, and switching the filter selects again. Runtimes that the user may not use stay
 * visible but can't be clicked.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import { formatDeviceInfo } from '@quorvel/core/runtimes/device-info.ts'
import { isRuntimeUsableForUser } from '@quorvel/core/runtimes/runtime-access.ts'
import { runtimeDisplayName, runtimeRowLabel } from '@quorvel/core/runtimes/runtime-labels.ts'
import { buildRuntimeMachines, filterRuntimeMachines } from '@quorvel/core/runtimes/runtime-machines.ts'
import type { AgentRuntime } from '@quorvel/core/types/runtime.ts'
import type { Member } from '@quorvel/core/types/workspace.ts'
import { Segmented } from '@quorvel/ui/components/segmented.tsx'
import { Spinner } from '@quorvel/ui/components/spinner.tsx'
import { Cloud } from 'lucide-react'
import { useEffect, useEffectEvent, useId, useMemo, useState } from 'react'
import { FormTriggerChevron } from '../../pickers/form-trigger-chevron.tsx'
import { formTriggerClass } from '../../pickers/form-trigger-class.ts'
import { PickerItem, PickerSection } from '../../pickers/picker-item.tsx'
import { PropertyPicker } from '../../pickers/property-picker.tsx'
import { ProviderLogo } from '../../runtimes/components/provider-logo.tsx'
import { CloudBadge, OwnerLine, PrivateBadge, RuntimeDot } from '../settings/choosers/runtime-marks.tsx'

export type RuntimeFilter = 'mine' | 'all'

/** The picker has a search field if there are more runtimes than this. */
const SEARCH_AFTER = 6

export interface RuntimePickerProps {
  /**
   * All runtimes, before the filter. The trigger finds the selected one here, and the search field
   * depends on their number.
   */
  runtimes: readonly AgentRuntime[]
  /**
   * While true, the trigger shows a spinner and stays enabled even if the list is still empty.
   */
  runtimesLoading: boolean
  /**
   * Used to find the owners' names. A runtime whose owner isn't among them shows its device info
   * instead.
   */
  members: readonly Member[]
  currentUserId: string | null
  /** The id of the selected runtime. Empty if none is selected. */
  selectedRuntimeId: string
  /**
   * Also receives an empty id, when the user switches to a filter that has no usable runtime.
   */
  onSelect: (id: string) => void
  /** Called when the field selects the first usable runtime itself. The default is `onSelect`. */
  onAutomaticSelect?: (id: string) => void
  disabled?: boolean
  /** Selects the first usable runtime if none is selected. */
  autoSelect?: boolean
}

/**
 * Returns the runtimes that match the filter. The user's own come before those of others, and in both groups the usable
 * ones come first.
 */
export function computeFilteredRuntimes(
  runtimes: readonly AgentRuntime[],
  filter: RuntimeFilter,
  currentUserId: string | null,
): AgentRuntime[] {
  // The null check matters for runtimes without an owner: without it, a null user would match a
  // null `owner_id` and own them all.
  const isOwn = ({ owner_id }: AgentRuntime) => currentUserId !== null && owner_id === currentUserId
  // Gives 0 for the user's own usable runtimes, 1 for their own unusable ones, 2 for usable ones
  // of others and 3 for the rest. Ownership weighs 2, so it outranks usability.
  const rankOf = (runtime: AgentRuntime) =>
    (isOwn(runtime) ? 0 : 2) + (isRuntimeUsableForUser(runtime, currentUserId) ? 0 : 1)
  // Without a known user, 'mine' has nothing to compare with, so the whole list is returned.
  const listed = filter === 'mine' && currentUserId ? runtimes.filter(isOwn) : runtimes
  // Sorts a copy, because the input belongs to the caller. The sort is stable, so runtimes of
  // equal rank keep their order: ranks 2, 0, 3, 0 give the second, fourth, first and third
  // runtime.
  return listed.toSorted((a, b) => rankOf(a) - rankOf(b))
}

/**
 * Takes the first match in list order, so a ranked list yields the user's own runtime before
 * another person's. The empty id means that none is usable, the same value that stands for no
 * selection.
 */
const firstUsable = (runtimes: readonly AgentRuntime[], currentUserId: string | null): string =>
  runtimes.find((runtime) => isRuntimeUsableForUser(runtime, currentUserId))?.id ?? ''

/** The field for the runtime of a new agent. */
export function RuntimePicker({
  runtimes,
  runtimesLoading,
  members,
  currentUserId,
  selectedRuntimeId,
  onSelect,
  onAutomaticSelect = onSelect,
  disabled = false,
  autoSelect = true,
}: RuntimePickerProps) {
  const { t } = useT('agents')
  const labelId = useId()
  const [open, setOpen] = useState(false)
  const [filter, setFilter] = useState<RuntimeFilter>('mine')
  // Narrows the machines, not the selection. Whether the field for it appears depends on the
  // unfiltered number of runtimes: 7 bring it up, 6 don't.
  const [search, setSearch] = useState('')
  // The function is passed, not called, so React reads the clock once on mount. A fresh time on
  // each render would defeat the memo below.
  const [now] = useState(Date.now)
  const listed = useMemo(
    () => computeFilteredRuntimes(runtimes, filter, currentUserId),
    [runtimes, filter, currentUserId],
  )
  const machines = useMemo(() => {
    const options = { now, ...(currentUserId && { currentUserId }) }
    return filterRuntimeMachines(buildRuntimeMachines(listed, options), search, 'all')
  }, [listed, search, currentUserId, now])
  // Searches all runtimes rather than the filtered ones, so the trigger still names a selection
  // that the current filter hides.
  const chosen = runtimes.find(({ id }) => id === selectedRuntimeId)

  // Empty while there is nothing to do. When the runtimes arrive after the first render, this
  // changes from '' to the id of the first usable one and the effect runs. Once the parent has
  // stored that id, it is empty again.
  const automatic = autoSelect && selectedRuntimeId === '' ? firstUsable(listed, currentUserId) : ''
  // Calls the latest callback without making it a dependency, so the effect reacts only to a new
  // id.
  const select = useEffectEvent((id: string) => onAutomaticSelect(id))
  useEffect(() => {
    if (automatic) select(automatic)
  }, [automatic])

  const switchFilter = (next: RuntimeFilter) => {
    // Without this return, choosing the active filter again would replace the user's selection
    // with the first usable runtime.
    if (next === filter || disabled) return
    setFilter(next)
    // The list is computed again for `next`, because `listed` still holds the old filter's
    // runtimes until the next render. The first usable runtime replaces the selection even if the
    // old one is also in the new list. Without automatic selection, the old one stays.
    if (autoSelect) onSelect(firstUsable(computeFilteredRuntimes(runtimes, next, currentUserId), currentUserId))
  }
  const ownerOf = ({ owner_id }: AgentRuntime) => members.find(({ user_id }) => user_id === owner_id)
  // The prompt to select appears only if the user has to do it and there is something to select.
  // Otherwise an empty selection is shown as having no runtime.
  const noChoice =
    !autoSelect && runtimes.length > 0
      ? t(($) => $.model_dropdown.select_runtime_first)
      : t(($) => $.create_dialog.runtime_none)
  const chosenOwner = chosen && ownerOf(chosen)
  // The filter is offered only if some runtime belongs to another person. Runtimes without an
  // owner don't count.
  const hasForeign = runtimes.some(({ owner_id }) => owner_id && owner_id !== currentUserId)
  return (
    <div role="group" aria-labelledby={labelId} className="flex min-w-0 flex-col gap-1.5">
      <div className="flex min-h-(--button-height-sm) items-center justify-between gap-2">
        <span id={labelId} className="text-label">
          {t(($) => $.create_dialog.runtime_label)}
        </span>
        {hasForeign && (
          <Segmented
            label={t(($) => $.create_dialog.runtime_label)}
            value={filter}
            onChange={switchFilter}
            className={disabled ? 'pointer-events-none opacity-50' : undefined}
            options={[
              { value: 'mine', label: t(($) => $.create_dialog.runtime_filter_mine) },
              { value: 'all', label: t(($) => $.create_dialog.runtime_filter_all) },
            ]}
          />
        )}
      </div>
      <PropertyPicker
        open={open}
        onOpenChange={(next) => !disabled && setOpen(next)}
        width="w-(--anchor-width)"
        align="start"
        searchable={runtimes.length > SEARCH_AFTER}
        searchPlaceholder={t(($) => $.create_dialog.runtime_search_placeholder)}
        onSearchChange={setSearch}
        triggerRender={
          <button
            type="button"
            aria-describedby={labelId}
            disabled={disabled || (runtimes.length === 0 && !runtimesLoading)}
            className={`${formTriggerClass} disabled:opacity-50`}
          />
        }
        trigger={
          <>
            <span className="flex-none text-muted-foreground [&>svg]:size-4">
              {runtimesLoading ? <Spinner /> : chosen ? <ProviderLogo provider={chosen.provider} /> : <Cloud />}
            </span>
            <span className="min-w-0 flex-1">
              <span className="flex min-w-0 items-center gap-1.5">
                <span className={chosen ? 'truncate' : 'truncate text-muted-foreground'}>
                  {runtimesLoading
                    ? t(($) => $.create_dialog.runtime_loading)
                    : chosen
                      ? runtimeDisplayName(chosen)
                      : noChoice}
                </span>
                <CloudBadge mode={chosen?.runtime_mode} />
              </span>
              {chosen && (
                <span className="block truncate text-caption text-muted-foreground">
                  {chosenOwner?.name ?? formatDeviceInfo(chosen.device_info)}
                </span>
              )}
            </span>
            <FormTriggerChevron />
          </>
        }
      >
        {machines.map((machine) => (
          <PickerSection
            key={machine.id}
            label={`${machine.title} · ${t(($) => $.create_dialog.runtime_group_online, {
              online: machine.onlineCount,
              total: machine.runtimes.length,
            })}`}
          >
            {machine.runtimes.map((runtime) => (
              <RuntimeRow
                key={runtime.id}
                runtime={runtime}
                label={runtimeRowLabel(runtime, machine.title)}
                owner={ownerOf(runtime)}
                isUsable={isRuntimeUsableForUser(runtime, currentUserId)}
                selected={runtime.id === selectedRuntimeId}
                onClick={() => {
                  onSelect(runtime.id)
                  setOpen(false)
                }}
              />
            ))}
          </PickerSection>
        ))}
        {machines.length === 0 && (
          <p aria-live="polite" className="px-2 py-3 text-center text-label font-normal text-muted-foreground">
            {t(($) => $.create_dialog.runtime_no_results)}
          </p>
        )}
      </PropertyPicker>
    </div>
  )
}

interface RuntimeRowProps {
  runtime: AgentRuntime
  /**
   * Made with the machine's title in mind, since the row stands in a section headed by it.
   */
  label: string
  owner: Member | undefined
  /**
   * False locks the row and adds a badge and a tooltip, so that the user sees why it can't be
   * selected.
   */
  isUsable: boolean
  selected: boolean
  onClick: () => void
}

function RuntimeRow({ runtime, label, owner, isUsable, selected, onClick }: RuntimeRowProps) {
  const { t } = useT('agents')
  return (
    <PickerItem
      selected={selected}
      disabled={!isUsable}
      tooltip={!isUsable && t(($) => $.create_dialog.runtime_private_locked_tooltip)}
      onClick={onClick}
    >
      <ProviderLogo provider={runtime.provider} className="size-4 flex-none" />
      <span className="flex min-w-0 flex-1 flex-col">
        <span className="flex min-w-0 items-center gap-1.5">
          <span className="truncate">{label}</span>
          <CloudBadge mode={runtime.runtime_mode} />
          {!isUsable && <PrivateBadge />}
        </span>
        <span className="flex min-w-0 text-caption text-muted-foreground">
          {owner ? (
            <OwnerLine owner={owner} />
          ) : (
            <span className="truncate">{formatDeviceInfo(runtime.device_info)}</span>
          )}
        </span>
      </span>
      <RuntimeDot status={runtime.status} />
    </PickerItem>
  )
}
