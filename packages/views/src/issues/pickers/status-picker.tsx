/*
 * Lets the user choose the status of an issue from what the project's workflow permits.
 * `useIssueStatusOptions` supplies the options, which are narrowed first by `allowedStatuses` and
 * then by the search text. A choice closes the list and is reported through `onUpdate`. The footer
 * can additionally lead to marking the issue as a duplicate, which the caller handles.
 */
import { useIssueStatusOptions } from '@quorvel/core/issue-workflows/use-issue-status-options.ts'
import { workflowStep } from '@quorvel/core/issue-workflows/workflow-step.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { menuRow } from '@quorvel/ui/lib/menu-styles.ts'
import { CircleEqual } from 'lucide-react'
import { useState } from 'react'
import { STATUS_CONFIG } from '../glyphs/status-config.ts'
import { StatusIcon } from '../glyphs/status-icon.tsx'
import { StatusName } from '../glyphs/status-name.tsx'
import { deferPicker } from '../../pickers/defer-picker.tsx'
import { PickerItem } from '../../pickers/picker-item.tsx'
import type { PickerProps } from '../../pickers/picker-props.ts'
import { PropertyPicker } from '../../pickers/property-picker.tsx'
import { StepHandoffHint } from './step-handoff-hint.tsx'
import { usePickerOpen } from '../../pickers/use-picker-open.ts'

/** Longer lists have a search field. */
const SEARCH_THRESHOLD = 9

export interface StatusPatch {
  status: string
}

export interface StatusPickerProps extends PickerProps<StatusPatch> {
  status?: string | null
  /** The project whose workflow restricts the statuses. Null for an issue without a project, undefined for issues of several projects. */
  projectId?: string | null
  /**
   * Narrows the options further and never adds any. Left out, all options remain; an empty set
   * leaves none.
   */
  allowedStatuses?: ReadonlySet<string>
  /**
   * The footer button exists only if this is given.
   */
  onMarkDuplicate?: () => void
  /**
   * Only changes the button's text, from marking a duplicate to changing the original.
   */
  isDuplicate?: boolean
}

function StatusPickerImpl({
  status,
  projectId,
  allowedStatuses,
  onUpdate,
  onMarkDuplicate,
  isDuplicate = false,
  trigger,
  open: givenOpen,
  onOpenChange,
  ...place
}: StatusPickerProps) {
  const { t } = useT('issues')
  const ws = useWorkspaceId()
  const [open, setOpen] = usePickerOpen({ open: givenOpen, onOpenChange })
  const [query, setQuery] = useState('')
  // The current status is passed along because it can affect the options: an issue without a
  // project keeps its status in the list even if the default workflow has no step for it.
  const { options, workflow, project, defaultScope } = useIssueStatusOptions(ws, projectId, status)

  // Kept apart from `shown` because the search field depends on this length. If it depended on the
  // matches, typing could make the field disappear.
  const allowed = allowedStatuses ? options.filter(({ key }) => allowedStatuses.has(key)) : options
  const sought = query.trim().toLowerCase()
  // An empty query is contained in every label, so it shows everything that is allowed.
  const shown = allowed.filter(({ label }) => label.toLowerCase().includes(sought))

  // Closes first, so the list is already told to close when the caller reacts to the new status.
  const pick = (key: string) => {
    setOpen(false)
    onUpdate({ status: key })
  }

  // The search field appears whenever a workflow or default scope applies, however short the list
  // is; otherwise it takes ten or more allowed statuses. Handoff hints need a workflow too, and
  // are left out for the current status, since selecting it again moves the issue nowhere.
  return (
    <PropertyPicker
      {...place}
      open={open}
      onOpenChange={setOpen}
      width={workflow ? 'w-60' : 'w-52'}
      searchable={workflow !== null || defaultScope !== null || allowed.length > SEARCH_THRESHOLD}
      searchPlaceholder={t(($) => $.filters.search_status)}
      onSearchChange={setQuery}
      trigger={trigger ?? (status && <StatusName status={status} />)}
      footer={
        onMarkDuplicate && (
          <button
            type="button"
            className={`${menuRow} w-full text-left hover:bg-accent`}
            onClick={() => {
              // Closes before calling the caller, so the picker isn't left open over whatever
              // opens next.
              setOpen(false)
              onMarkDuplicate()
            }}
          >
            <CircleEqual size={14} />
            {isDuplicate ? t(($) => $.pickers.status.change_original) : t(($) => $.pickers.status.mark_duplicate)}
          </button>
        )
      }
    >
      {shown.map(({ key, category, label, color, icon }) => (
        <PickerItem
          key={key}
          selected={key === status}
          hoverClassName={STATUS_CONFIG[category].hoverBg}
          onClick={() => pick(key)}
        >
          <StatusIcon status={key} {...{ category, color, icon }} className="size-3.5" />
          <span className="min-w-12 truncate">{label}</span>
          {workflow && key !== status && <StepHandoffHint step={workflowStep(workflow, key)} project={project} />}
        </PickerItem>
      ))}
    </PropertyPicker>
  )
}

export const StatusPicker = deferPicker(StatusPickerImpl)
