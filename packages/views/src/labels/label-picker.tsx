/*
 * Renders the label picker for an issue, a skill or a draft. `LabelPicker` chooses one of three
 * thin components, each of which calls its own hook to get a `LabelSelection`, and all of them
 * hand it to `LabelSelectionPicker`. From there on the code is the same for all: it shows the
 * selected labels as chips and opens a popup with search, options and a link to the settings.
 * Changes go back through the functions of the selection, which save them or report the new ids.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { menuRow } from '@quorvel/ui/lib/menu-styles.ts'
import { Settings, Tag } from 'lucide-react'
import { useState } from 'react'
import type { PickerProps } from '../pickers/picker-props.ts'
import { PropertyPicker } from '../pickers/property-picker.tsx'
import { usePickerOpen } from '../pickers/use-picker-open.ts'
import { useNavigationActions } from '../navigation/navigation-context.tsx'
import { LabelChip } from './label-chip.tsx'
import { LabelOptions } from './label-options.tsx'
import {
  useDraftLabelSelection,
  useIssueLabelSelection,
  useSkillLabelSelection,
  type LabelSelection,
} from './label-selection.ts'
import { useCreateInlineLabel } from './use-create-inline-label.ts'

type Place = Pick<PickerProps<never>, 'open' | 'onOpenChange' | 'align' | 'triggerRender' | 'tooltip'> & {
  defaultOpen?: boolean
}

export interface LabelPickerProps extends Place {
  /** If set, changes are saved to this issue immediately. */
  issueId?: string
  /** If set, changes are saved to this skill immediately. */
  skillId?: string
  /** The selected labels, if there is no issue or skill. */
  selectedIds?: readonly string[]
  /**
   * Receives the complete new list, not just the change. Like `onCreating`, it is used only if
   * neither `issueId` nor `skillId` is set.
   */
  onSelectedIdsChange?: (ids: string[]) => void
  onCreating?: LabelSelection['onCreating']
}

/**
 * Defined once, so the default is the same array in every render.
 */
const noIds: readonly string[] = []
const ignore = () => {}

/** Selects labels and can create new ones. */
export function LabelPicker({
  issueId,
  skillId,
  selectedIds = noIds,
  onSelectedIdsChange = ignore,
  onCreating,
  ...place
}: LabelPickerProps) {
  // The key ensures that a label which is still being created is added to the issue for which it was typed.
  if (issueId) return <IssueLabelPicker key={issueId} issueId={issueId} {...place} />
  // An issue takes precedence if both ids are given.
  if (skillId) return <SkillLabelPicker key={skillId} skillId={skillId} {...place} />
  return <DraftLabelPicker {...{ selectedIds, onCreating }} onChange={onSelectedIdsChange} {...place} />
}

/**
 * Each mode is a component of its own because it needs a different hook, and hooks can't be called
 * conditionally.
 */
const IssueLabelPicker = ({ issueId, ...place }: Place & { issueId: string }) => (
  <LabelSelectionPicker selection={useIssueLabelSelection(issueId)} {...place} />
)

const SkillLabelPicker = ({ skillId, ...place }: Place & { skillId: string }) => (
  <LabelSelectionPicker selection={useSkillLabelSelection(skillId)} {...place} />
)

interface DraftLabelPickerProps extends Place {
  selectedIds: readonly string[]
  onChange: (ids: string[]) => void
  /**
   * Required, though it may be undefined, so the compiler notices if it isn't passed on.
   */
  onCreating: LabelSelection['onCreating']
}

const DraftLabelPicker = ({ selectedIds, onChange, onCreating, ...place }: DraftLabelPickerProps) => (
  <LabelSelectionPicker selection={useDraftLabelSelection(selectedIds, onChange, onCreating)} {...place} />
)

function LabelSelectionPicker({
  selection,
  open: givenOpen,
  onOpenChange,
  defaultOpen,
  align = 'start',
  triggerRender,
  tooltip,
}: Place & { selection: LabelSelection }) {
  const { t } = useT('issues')
  const { push } = useNavigationActions()
  const paths = useWorkspacePaths()
  const [open, setOpen] = usePickerOpen({ open: givenOpen, onOpenChange, defaultOpen })
  // Kept here because both the search field and the options read and change it.
  const [search, setSearch] = useState('')
  const { catalog, selected, remove } = selection
  // Belongs to this component rather than to the options, so the guard against creating two labels
  // at once doesn't depend on the popup's content staying mounted.
  const creation = useCreateInlineLabel(catalog)
  const manage = () => {
    setOpen(false)
    // For skills in the workspace `acme` this gives `/acme/settings?tab=labels&scope=skill`. For
    // issues the scope is left out, which the settings read as `issue`.
    push(`${paths.settings()}?tab=labels${catalog === 'skill' ? '&scope=skill' : ''}`)
  }

  // With `triggerRender`, this becomes the content of the caller's trigger, so the chips get no
  // remove button there.
  const content =
    selected.length > 0 ? (
      selected.map((label) => (
        <LabelChip key={label.id} label={label} onRemove={triggerRender ? undefined : () => remove(label.id)} />
      ))
    ) : (
      <>
        <Tag size={14} className="flex-none text-muted-foreground" />
        <span className="truncate text-muted-foreground">{t(($) => $.pickers.label.trigger_label)}</span>
      </>
    )
  // Names the default trigger, for example “Bug, sync”, because that button has no content of its
  // own. Without labels the general text is used.
  const names = selected.map((label) => label.name).join(', ')

  const picker = (
    <PropertyPicker
      open={open}
      onOpenChange={setOpen}
      align={align}
      tooltip={tooltip}
      width="w-60"
      searchable
      multiple
      search={search}
      searchPlaceholder={t(($) => $.pickers.label.search_placeholder)}
      onSearchChange={setSearch}
      // The chips contain buttons, so they are placed above the trigger instead of inside it.
      triggerRender={
        triggerRender ?? (
          <button
            type="button"
            aria-label={names || t(($) => $.pickers.label.trigger_label)}
            className="absolute inset-0 cursor-pointer rounded-sm hover:bg-accent/60 data-popup-open:bg-accent"
          />
        )
      }
      trigger={triggerRender && content}
      footer={
        <button type="button" className={`${menuRow} w-full text-left hover:bg-accent`} onClick={manage}>
          <Settings size={14} />
          {t(($) => $.pickers.label.manage_action)}
        </button>
      }
    >
      <LabelOptions {...{ selection, creation, search }} onSearchChange={setSearch} />
    </PropertyPicker>
  )
  // A custom trigger already contains the chips, so it needs no frame around it.
  if (triggerRender) return picker
  // The frame is `relative` so that the trigger, which is `absolute inset-0`, fills exactly its
  // area. The chips lie on top but ignore the pointer, so a click on their text reaches the
  // trigger below.
  return (
    <span className="relative -mx-1.5 inline-flex max-w-full min-w-0 px-1.5 py-1 text-label font-normal">
      {picker}
      <span className="pointer-events-none relative flex min-w-0 flex-wrap items-center gap-1">{content}</span>
    </span>
  )
}
