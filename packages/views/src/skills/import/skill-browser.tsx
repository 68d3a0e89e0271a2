import type { RuntimeLocalSkill } from '@quorvel/core/agents/runtime-skills.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Badge } from '@quorvel/ui/components/badge.tsx'
import { Checkbox, CheckboxMark } from '@quorvel/ui/components/checkbox.tsx'
import { Field, FieldLabel } from '@quorvel/ui/components/field.tsx'
import { Input } from '@quorvel/ui/components/input.tsx'
import { Label } from '@quorvel/ui/components/label.tsx'
import { SearchField } from '@quorvel/ui/components/search-field.tsx'
import { Textarea } from '@quorvel/ui/components/textarea.tsx'
import { useId, useState } from 'react'
import { checklistSearch } from '../../pickers/checklist-search.ts'
import { HighlightText } from '../../search/shell/highlight-text.tsx'

interface SkillEdits {
  name: string
  description: string
}

interface SkillBrowserProps {
  skills: readonly RuntimeLocalSkill[]
  /** Includes skills that the search currently hides. They are imported as well. */
  selectedKeys: readonly string[]
  /** The edited name and description. Only available while exactly one skill is selected. */
  edited: SkillEdits | undefined
  onEdit: (edited: SkillEdits) => void
  onToggle: (key: string) => void
  onSelect: (keys: readonly string[]) => void
}

/** Lists the skills on a machine, for the user to select some. */
export function SkillBrowser({ skills, selectedKeys, edited, onEdit, onToggle, onSelect }: SkillBrowserProps) {
  const { t } = useT('skills')
  const [search, setSearch] = useState('')
  const typed = search.trim().toLowerCase()
  const visible = skills.filter(({ name, description, provider, source_path }) =>
    [name, description, provider, source_path].some((text) => text.toLowerCase().includes(typed)),
  )
  const shownKeys = visible.map(({ key }) => key)
  const isAllSelected = visible.length > 0 && shownKeys.every((key) => selectedKeys.includes(key))
  const toggleAll = () =>
    onSelect(
      isAllSelected
        ? selectedKeys.filter((key) => !shownKeys.includes(key))
        : [...new Set([...selectedKeys, ...shownKeys])],
    )
  return (
    <>
      <SearchField
        label={t(($) => $.runtime_import.search_placeholder)}
        value={search}
        onValueChange={setSearch}
        {...checklistSearch(
          visible.filter(({ name }) => name.toLowerCase().includes(typed)),
          ({ key }) => onToggle(key),
        )}
      />
      {visible.length === 0 ? (
        <p className="py-6 text-center text-muted-foreground">
          {t(($) => $.runtime_import.no_search_results_hint, { query: search.trim() })}
        </p>
      ) : (
        <div className="flex flex-col gap-2">
          <Label className="min-h-7 gap-2.5 px-3 font-normal text-muted-foreground">
            <Checkbox
              checked={isAllSelected}
              indeterminate={!isAllSelected && shownKeys.some((key) => selectedKeys.includes(key))}
              onCheckedChange={toggleAll}
            />
            {t(($) => $.runtime_import.select_all, { count: visible.length })}
          </Label>
          {visible.map((skill) => {
            const checked = selectedKeys.includes(skill.key)
            return (
              <SkillItem
                key={skill.key}
                skill={skill}
                checked={checked}
                query={search}
                edited={checked ? edited : undefined}
                onEdit={onEdit}
                onToggle={() => onToggle(skill.key)}
              />
            )
          })}
        </div>
      )}
    </>
  )
}

interface SkillItemProps {
  skill: RuntimeLocalSkill
  checked: boolean
  query: string
  edited: SkillEdits | undefined
  onEdit: (edited: SkillEdits) => void
  onToggle: () => void
}

function SkillItem({ skill, checked, query, edited, onEdit, onToggle }: SkillItemProps) {
  const { t } = useT('skills')
  const ids = { name: useId(), description: useId() }
  return (
    <div
      className={cn(
        'overflow-clip rounded-card border border-surface-border bg-surface',
        checked && 'border-foreground/40 bg-surface-selected',
      )}
    >
      <button
        type="button"
        role="checkbox"
        aria-checked={checked}
        onClick={onToggle}
        className={cn(
          'flex w-full items-start gap-2.5 rounded-card px-3 py-2.5 text-left -outline-offset-2',
          !checked && 'hover:bg-surface-hover',
        )}
      >
        <CheckboxMark checked={checked} className="mt-0.5" />
        <span className="flex min-w-0 flex-1 flex-col gap-0.5">
          <span className="flex min-w-0 items-center gap-2">
            <span className="truncate font-medium">
              <HighlightText text={skill.name} query={query} />
            </span>
            <Badge variant="secondary">
              <HighlightText text={skill.provider} query={query} />
            </Badge>
            <Badge variant="ghost" className="ml-auto">
              {t(($) => $.runtime_import.skill_files, { count: skill.file_count })}
            </Badge>
          </span>
          {skill.description && (
            <span className={cn('text-label font-normal text-muted-foreground', !query.trim() && 'line-clamp-2')}>
              <HighlightText text={skill.description} query={query} />
            </span>
          )}
          <span className="truncate font-mono text-caption text-faint-foreground">
            <HighlightText text={skill.source_path} query={query} />
          </span>
        </span>
      </button>
      {edited && (
        <div className="flex flex-col gap-3 border-t border-border px-3 py-3">
          <Field>
            <FieldLabel htmlFor={ids.name}>{t(($) => $.runtime_import.skill_name_label)}</FieldLabel>
            <Input
              id={ids.name}
              value={edited.name}
              placeholder={skill.name}
              className="font-mono"
              onChange={(event) => onEdit({ ...edited, name: event.target.value })}
            />
          </Field>
          <Field>
            <FieldLabel htmlFor={ids.description}>{t(($) => $.runtime_import.skill_description_label)}</FieldLabel>
            <Textarea
              id={ids.description}
              rows={2}
              value={edited.description}
              placeholder={t(($) => $.runtime_import.skill_description_placeholder)}
              onChange={(event) => onEdit({ ...edited, description: event.target.value })}
            />
          </Field>
        </div>
      )}
    </div>
  )
}
