/*
 * Shows the facts about one skill as a column of labelled values, followed by a sentence on who
 * may edit it. The name and the description are controlled from outside: each edit goes up through
 * a callback and comes back as a prop, so the panel keeps no draft of its own. The dates and the
 * file count are read from the saved skill instead. The version and the update time are buttons
 * that both open the version history. Without edit rights the same rows appear, with plain text, a
 * read-only text area and label chips in place of the controls.
 */
import type { Skill, SkillOrigin } from '@quorvel/core/api/endpoints/skills.ts'
import { resourceLabelsOptions } from '@quorvel/core/labels/label-queries.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useTimeAgo } from '@quorvel/core/lib/use-time-ago.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { runtimeDisplayLabel } from '@quorvel/core/runtimes/runtime-labels.ts'
import type { AgentRuntime } from '@quorvel/core/types/runtime.ts'
import type { Member } from '@quorvel/core/types/workspace.ts'
import { Input } from '@quorvel/ui/components/input.tsx'
import { Popover, PopoverContent, PopoverTrigger } from '@quorvel/ui/components/popover.tsx'
import { Textarea } from '@quorvel/ui/components/textarea.tsx'
import { TooltipHint } from '@quorvel/ui/components/tooltip-hint.tsx'
import { useQuery } from '@tanstack/react-query'
import { ChevronRight, History, type LucideIcon } from 'lucide-react'
import { ActorAvatar } from '../../actors/actor-avatar.tsx'
import { LabelChip } from '../../labels/label-chip.tsx'
import { LabelPicker } from '../../labels/label-picker.tsx'
import { ObjectPanelSection, ObjectProperty } from '../../layout/object-page/object-panel.tsx'
import { RelativeTime } from '../../layout/relative-time.tsx'
import { OriginIcon, OriginText } from '../skill-origin.tsx'

interface SkillPropertiesPanelProps {
  /** The saved skill, without the changes in the draft. */
  skill: Skill
  /** The name and the description are those of the draft. */
  name: string
  /**
   * An empty string is a valid value here: it shows a prompt to add a description to editors and a
   * dash to others.
   */
  description: string
  /**
   * Chooses between controls and plain values for the name, description and labels, and picks the
   * sentence below the properties. The history buttons work either way.
   */
  canEdit: boolean
  origin: SkillOrigin
  /**
   * Used for the source label of a skill of type runtime_local. When it is undefined, the label
   * falls back to the provider, then to a text for an unknown runtime.
   */
  originRuntime: AgentRuntime | undefined
  /**
   * When undefined, the row shows a dash, and the sentence for readers without edit rights leaves
   * out the name.
   */
  creator: Member | undefined
  /** Null if the skill has no versions yet, undefined while loading. */
  latestVersion: number | null | undefined
  /**
   * Receives the raw input text on each change, without trimming, so an empty name can reach the
   * caller.
   */
  onNameChange: (name: string) => void
  onDescriptionChange: (description: string) => void
  onOpenVersions: () => void
}

/**
 * Stands in for a value that is absent, so that a row keeps its label and doesn't look broken.
 */
const Nothing = () => <span className="text-muted-foreground">—</span>

/**
 * The file count is the length of skill.files plus one, because the main text of a skill is not an
 * entry of that list: a skill with three further files shows 4, and one with none shows 1.
 * LabelPicker gets only the id of the skill, so label changes don't pass through the callbacks of
 * this panel.
 */
export function SkillPropertiesPanel({
  skill,
  name,
  description,
  canEdit,
  origin,
  originRuntime,
  creator,
  latestVersion,
  onNameChange,
  onDescriptionChange,
  onOpenVersions,
}: SkillPropertiesPanelProps) {
  const { t } = useT('skills')
  const timeAgo = useTimeAgo()
  // Shared by the version row and the update row, because both buttons open the same history.
  const history = t(($) => $.detail.menu.version_history)
  // Undefined and null must stay apart: undefined gives a dash while the number is still loading,
  // null gives the text for no versions, and 3 gives the version label with 3 in it. A plain
  // truthiness test would merge the first two.
  const version =
    latestVersion === undefined
      ? '—'
      : latestVersion === null
        ? t(($) => $.detail.panel.no_versions)
        : t(($) => $.detail.versions.version_label, { version: latestVersion })
  // False both while loading and when there are no versions, so both placeholders are muted and
  // only a real number gets the monospace font.
  const hasVersion = typeof latestVersion === 'number'
  return (
    <>
      <ObjectPanelSection title={t(($) => $.detail.overview.properties)}>
        <ObjectProperty label={t(($) => $.detail.overview.name)}>
          {canEdit ? (
            <Input
              value={name}
              aria-label={t(($) => $.detail.overview.name)}
              placeholder={t(($) => $.detail.name_placeholder)}
              className="-ml-2 h-7 w-[calc(100%+0.5rem)] border-transparent bg-transparent px-[7px] font-mono text-caption"
              onChange={(event) => onNameChange(event.target.value)}
            />
          ) : (
            <span className="font-mono wrap-anywhere">{name}</span>
          )}
        </ObjectProperty>
        <ObjectProperty label={t(($) => $.detail.overview.description)}>
          <DescriptionValue description={description} canEdit={canEdit} onChange={onDescriptionChange} />
        </ObjectProperty>
        <ObjectProperty label={t(($) => $.table.source)}>
          <SourceValue origin={origin} runtime={originRuntime} />
        </ObjectProperty>
        <ObjectProperty label={t(($) => $.table.created_by)}>
          {creator ? (
            <>
              <ActorAvatar actorType="member" actorId={creator.user_id} size="sm" />
              <span className="truncate">{creator.name}</span>
            </>
          ) : (
            <Nothing />
          )}
        </ObjectProperty>
        <ObjectProperty label={t(($) => $.detail.panel.version)}>
          <HistoryLinkValue
            icon={History}
            label={history}
            value={version}
            muted={!hasVersion}
            mono={hasVersion}
            onClick={onOpenVersions}
          />
        </ObjectProperty>
        <ObjectProperty label={t(($) => $.table.updated)}>
          <HistoryLinkValue label={history} value={timeAgo(skill.updated_at)} onClick={onOpenVersions} />
        </ObjectProperty>
        <ObjectProperty label={t(($) => $.table.created)}>
          <RelativeTime date={skill.created_at} />
        </ObjectProperty>
        <ObjectProperty label={t(($) => $.detail.sections.files)}>
          {t(($) => $.detail.header.files, { count: skill.files.length + 1 })}
        </ObjectProperty>
        <ObjectProperty label={t(($) => $.detail.overview.labels)}>
          {canEdit ? <LabelPicker skillId={skill.id} align="start" /> : <ReadOnlySkillLabels skillId={skill.id} />}
        </ObjectProperty>
      </ObjectPanelSection>
      <p className="px-5 pt-3 text-caption text-pretty text-muted-foreground">
        {canEdit
          ? t(($) => $.detail.overview.permissions_owner)
          : creator
            ? t(($) => $.detail.overview.permissions_locked_creator, { name: creator.name })
            : t(($) => $.detail.overview.permissions_locked)}
      </p>
    </>
  )
}

interface DescriptionValueProps {
  /**
   * The full text. The trigger cuts it off with CSS alone, so nothing is shortened in the value
   * itself.
   */
  description: string
  canEdit: boolean
  /**
   * Called with the whole new text, not with a difference. The text area is read-only without edit
   * rights, so typing there doesn't lead to a call.
   */
  onChange: (description: string) => void
}

/**
 * Shows a short form of the description and opens the full text. Descriptions have several hundred characters, because agents use them to
 * choose a skill.
 */
function DescriptionValue({ description, canEdit, onChange }: DescriptionValueProps) {
  const { t } = useT('skills')
  // Names both the popover and the text area inside it, which have no visible label of their own.
  const label = t(($) => $.detail.overview.description)
  // The trigger is there for readers too, as the popover is their way to see a description that is
  // cut off. The text area is therefore read-only instead of disabled, which keeps its text
  // focusable and selectable. The count below it is the string length in UTF-16 units, so a single
  // emoji can add 2 or more.
  return (
    <Popover isChanged={false}>
      <PopoverTrigger
        render={<button type="button" />}
        className={cn(
          '-mx-1.5 h-7 max-w-full min-w-0 truncate rounded-sm px-1.5 text-left hover:bg-accent',
          description === '' && 'text-muted-foreground',
        )}
      >
        {description || (canEdit ? t(($) => $.detail.panel.add_description) : '—')}
      </PopoverTrigger>
      <PopoverContent aria-label={label} side="left" align="start" className="w-96 gap-2">
        <Textarea
          rows={8}
          value={description}
          readOnly={!canEdit}
          aria-label={label}
          placeholder={t(($) => $.detail.description_placeholder)}
          className="field-sizing-fixed overflow-y-auto"
          onChange={(event) => onChange(event.target.value)}
        />
        <div className="flex items-start justify-between gap-3 text-caption text-muted-foreground">
          <span className="text-pretty">{t(($) => $.detail.overview.description_hint)}</span>
          <span className="flex-none tabular-nums">
            {t(($) => $.detail.overview.character_count, { count: description.length })}
          </span>
        </div>
      </PopoverContent>
    </Popover>
  )
}

/**
 * Turns the origin into a translated phrase. It calls a hook itself, so it must be called on each
 * render and never inside a condition.
 */
function useOriginLabel({ type, provider }: SkillOrigin, runtime: AgentRuntime | undefined): string {
  const { t } = useT('skills')
  switch (type) {
    case 'runtime_local':
      // The most specific text wins. A known runtime gives its display label even if a provider is
      // set. Without a runtime the provider is named, and if that is missing or empty too, the
      // text says that the runtime is unknown.
      if (runtime) return t(($) => $.detail.subline.origin_runtime_named, { name: runtimeDisplayLabel(runtime) })
      return provider
        ? t(($) => $.detail.subline.origin_runtime_provider, { provider })
        : t(($) => $.detail.subline.origin_runtime_unknown)
    case 'clawhub':
    case 'skills_sh':
    case 'github':
      // The key is built from the type, so 'github' reads origin_github. A type added to these
      // cases needs a translation with the matching key.
      return t(($) => $.detail.subline[`origin_${type}`])
    // Also catches types that have no case above, which are then labelled as coming from the
    // workspace.
    default:
      return t(($) => $.detail.subline.origin_workspace)
  }
}

function SourceValue({ origin, runtime }: { origin: SkillOrigin; runtime: AgentRuntime | undefined }) {
  // The hook call inside the JSX is allowed because this component has no branch or early return
  // before it.
  return (
    <span className="flex min-w-0 items-center gap-1.5">
      <OriginIcon type={origin.type} />
      <OriginText origin={origin} label={useOriginLabel(origin, runtime)} />
    </span>
  )
}

interface HistoryLinkValueProps {
  /** Describes what the link opens. Shown as a tooltip and part of the accessible name. */
  label: string
  /**
   * Already formatted text. It is also joined to the label for the accessible name, as in "label:
   * value", because aria-label replaces the content of the button for screen readers.
   */
  value: string
  muted?: boolean
  mono?: boolean
  icon?: LucideIcon
  onClick: () => void
}

/**
 * The arrow is transparent until the button is hovered or has keyboard focus. It keeps its space
 * meanwhile, so the value doesn't shift when the arrow appears.
 */
const HistoryLinkValue = ({
  label,
  value,
  muted = false,
  mono = false,
  icon: Icon,
  onClick,
}: HistoryLinkValueProps) => (
  <TooltipHint label={label}>
    <button
      type="button"
      aria-label={`${label}: ${value}`}
      onClick={onClick}
      className="group/history -mx-1.5 flex h-7 max-w-full min-w-0 items-center gap-1.5 rounded-sm px-1.5 text-left hover:bg-accent"
    >
      {Icon && <Icon size={14} aria-hidden className="flex-none text-muted-foreground" />}
      <span className={cn('truncate', muted && 'text-muted-foreground', mono && 'font-mono')}>{value}</span>
      <ChevronRight
        size={14}
        aria-hidden
        className="flex-none text-muted-foreground opacity-0 group-hover/history:opacity-100 group-focus-visible/history:opacity-100"
      />
    </button>
  </TooltipHint>
)

function ReadOnlySkillLabels({ skillId }: { skillId: string }) {
  // The empty default covers loading and a failed request as well, so in those cases the row shows
  // the same dash as for a skill without labels.
  const { data: labels = [] } = useQuery(resourceLabelsOptions(useWorkspaceId(), 'skill', skillId))
  return labels.length === 0 ? <Nothing /> : labels.map((label) => <LabelChip key={label.id} label={label} />)
}
