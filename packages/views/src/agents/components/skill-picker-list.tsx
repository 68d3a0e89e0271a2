/*
 * Renders a searchable checklist of skills whose selection belongs to the caller. The search text
 * is the only state kept here; the matching skills and the message are derived from it and the
 * props on each render. A click reports the whole skill through `onToggle`, and the check mark
 * changes once the caller passes a new set of ids. Either the list or one message is shown, never
 * both.
 */
import type { SkillSummary } from '@quorvel/core/api/endpoints/skills.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { CheckboxMark } from '@quorvel/ui/components/checkbox.tsx'
import { Input } from '@quorvel/ui/components/input.tsx'
import { useState } from 'react'
import { checklistSearch } from '../../pickers/checklist-search.ts'
import { SkillIcon } from '../../skills/skill-icon.tsx'
import { WindowedRows } from '../../windowing/windowed-rows.tsx'

/**
 * The least a skill must have to be listed. The component is generic over it, so `onToggle` hands
 * back the caller's own, possibly richer type.
 */
type ListedSkill = Pick<SkillSummary, 'id' | 'name'> & { description?: string }

interface SkillPickerListProps<Skill extends ListedSkill> {
  skills: readonly Skill[]
  selectedIds: ReadonlySet<string>
  /** Called when a skill is clicked. The caller must update `selectedIds`. */
  onToggle: (skill: Skill) => void
  /**
   * Even if true, the search field is hidden while `skills` is empty.
   */
  searchable?: boolean
  /**
   * Takes precedence over the list: skills that are already there are replaced by the loading
   * text.
   */
  loading?: boolean
  /**
   * Replaces the default text for an empty `skills`.
   */
  emptyMessage?: string
  /**
   * Replaces the default text for a search without a match.
   */
  noMatchMessage?: string
  className?: string
}

/** A list of the workspace's skills in which several can be selected. */
export function SkillPickerList<Skill extends ListedSkill>({
  skills,
  selectedIds,
  onToggle,
  searchable = true,
  loading = false,
  emptyMessage,
  noMatchMessage,
  className,
}: SkillPickerListProps<Skill>) {
  const { t } = useT('agents')
  const [search, setSearch] = useState('')
  // Normalised once for names and descriptions: " PDF " finds a skill called "pdf tools".
  const wanted = search.trim().toLowerCase()
  // Kept apart from the description test because the search field needs it alone. A skill that
  // matches only by its description is listed, but is not passed to `checklistSearch`.
  const hasName = ({ name }: Skill) => name.toLowerCase().includes(wanted)
  const matching = skills.filter((skill) => hasName(skill) || skill.description?.toLowerCase().includes(wanted))
  const searchLabel = t(($) => $.create_dialog.skills_section.search_placeholder)
  // The cases run from the most general to the most specific, as `matching` is also empty when
  // there are no skills at all. Undefined means that there are rows to show.
  const message = loading
    ? t(($) => $.create_dialog.skills_section.list_loading)
    : skills.length === 0
      ? (emptyMessage ?? t(($) => $.create_dialog.skills_section.list_empty_default))
      : matching.length === 0
        ? (noMatchMessage ?? t(($) => $.create_dialog.skills_section.list_no_match))
        : undefined
  // The field depends on `skills`, not on `matching`. Otherwise a search without a match would
  // remove the very field needed to change it.
  return (
    <div className={cn('flex min-h-0 flex-col gap-2', className)}>
      {searchable && skills.length > 0 && (
        <Input
          type="search"
          value={search}
          placeholder={searchLabel}
          aria-label={searchLabel}
          onValueChange={setSearch}
          {...checklistSearch(matching.filter(hasName), onToggle)}
        />
      )}
      {message === undefined ? (
        <div role="list" data-tab-scroll-root="" className="-mx-1 max-h-72 min-h-0 overflow-y-auto">
          <WindowedRows rows={matching} rowHeight={48}>
            {(skill) => (
              <div role="listitem">
                <button
                  type="button"
                  aria-pressed={selectedIds.has(skill.id)}
                  onClick={() => onToggle(skill)}
                  className="flex min-h-9 w-full items-center gap-2.5 rounded-sm px-2 py-1.5 text-left hover:bg-surface-hover"
                >
                  <CheckboxMark checked={selectedIds.has(skill.id)} />
                  <SkillIcon className="text-muted-foreground" />
                  <span className="min-w-0 flex-1">
                    <span className="block truncate">{skill.name}</span>
                    {skill.description && (
                      <span className="block truncate text-caption text-muted-foreground">{skill.description}</span>
                    )}
                  </span>
                </button>
              </div>
            )}
          </WindowedRows>
        </div>
      ) : (
        <p
          role={loading ? 'status' : undefined}
          className="py-4 text-center text-label font-normal text-muted-foreground"
        >
          {message}
        </p>
      )}
    </div>
  )
}
