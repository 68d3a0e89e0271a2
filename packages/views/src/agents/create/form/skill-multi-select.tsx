/*
 * Lets the person pick skills in a field that switches between a one-line summary and an open
 * list. Only the open or closed state is kept here. The selection belongs to the parent, which
 * gets a whole new set after each toggle and passes it back in.
 */
import { toggled } from '@quorvel/core/lib/toggled.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { skillListOptions } from '@quorvel/core/skills/skill-data.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { useQuery } from '@tanstack/react-query'
import { ChevronDown } from 'lucide-react'
import { useState } from 'react'
import { formTriggerClass } from '../../../pickers/form-trigger-class.ts'
import { SkillIcon } from '../../../skills/skill-icon.tsx'
import { SkillPickerList } from '../../components/skill-picker-list.tsx'

interface SkillMultiSelectProps {
  /**
   * May contain ids that aren't in the loaded list, since the shown counts come from this set and
   * not from the skills.
   */
  selectedIds: ReadonlySet<string>
  /**
   * Receives a newly built set. The current one is copied first and never changed, so the parent
   * can detect the change by identity.
   */
  onChange: (ids: ReadonlySet<string>) => void
}

/** The field for the skills of a new agent. */
export function SkillMultiSelect({ selectedIds, onChange }: SkillMultiSelectProps) {
  const { t } = useT('agents')
  // While loading and after a failed load the list is empty. Only the first case counts as
  // pending, so a failure shows the empty message.
  const { data: skills = [], isPending } = useQuery(skillListOptions(useWorkspaceId()))
  // Read on the first render only. A draft that already has skills starts open, but later changes
  // to the selection neither open nor close the field.
  const [isExpanded, setExpanded] = useState(selectedIds.size > 0)
  const label = t(($) => $.create_dialog.skills_section.label)
  if (!isExpanded)
    return (
      <div className="flex flex-col gap-1.5">
        <span className="text-body font-medium">{label}</span>
        <button type="button" aria-expanded={false} className={formTriggerClass} onClick={() => setExpanded(true)}>
          <SkillIcon className="text-muted-foreground" />
          <span className={selectedIds.size > 0 ? 'flex-1 truncate' : 'flex-1 truncate text-muted-foreground'}>
            {selectedIds.size > 0
              ? t(($) => $.create_dialog.skills_section.selected, { count: selectedIds.size })
              : t(($) => $.create_dialog.skills_section.placeholder)}
          </span>
          <ChevronDown size={16} aria-hidden className="flex-none text-muted-foreground" />
        </button>
      </div>
    )
  return (
    <div className="flex flex-col gap-1.5">
      <div className="flex min-h-(--button-height-sm) items-center justify-between">
        <span className="text-body font-medium">
          {label}
          {selectedIds.size > 0 && <span className="tabular-nums"> ({selectedIds.size})</span>}
        </span>
        <Button variant="ghost" size="sm" className="-mr-2" onClick={() => setExpanded(false)}>
          {t(($) => $.create_dialog.skills_section.collapse)}
        </Button>
      </div>
      <SkillPickerList
        skills={skills}
        selectedIds={selectedIds}
        loading={isPending}
        emptyMessage={t(($) => $.create_dialog.skills_section.list_empty_multi)}
        onToggle={({ id }) => onChange(new Set(toggled([...selectedIds], id)))}
      />
    </div>
  )
}
