/*
 * Shows the selected projects as removable chips, with a searchable picker for adding others. The
 * field holds no selection of its own: the parent passes in the ids and gets a complete new array
 * after each change. Just the open state and the search text of the picker live here.
 */
import { useNameMatch } from '@quorvel/core/lib/pinyin.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { Project } from '@quorvel/core/types/project.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { Plus, X } from 'lucide-react'
import { useState } from 'react'
import { PickerEmpty, PickerItem } from '../../pickers/picker-item.tsx'
import { PropertyPicker } from '../../pickers/property-picker.tsx'
import { ProjectIcon } from '../../projects/components/project-icon.tsx'

interface GuestProjectsFieldProps {
  id: string
  /** The projects to choose from. */
  projects: readonly Project[]
  /**
   * Project ids, which may include some that `projects` doesn't contain. Those get no chip.
   */
  selected: readonly string[]
  /**
   * Can be called with an empty array, as the last chip is removable too. `GuestProjectsDialog`
   * disables its submit button in that case.
   */
  onChange: (selected: string[]) => void
}

/** Field for selecting the projects that a guest can see. */
export function GuestProjectsField({ id, projects, selected, onChange }: GuestProjectsFieldProps) {
  const { t } = useT('settings')
  // Keep selected projects that are not available in the list. Otherwise saving would remove them unnoticed.
  const shown = selected.flatMap((projectId) => projects.find((project) => project.id === projectId) ?? [])
  // Leaves out what is already selected, so that no id can be added twice. Once nothing is left,
  // the add button disappears.
  const others = projects.filter((project) => !selected.includes(project.id))
  const [open, setOpen] = useState(false)
  const [search, setSearch] = useState('')
  const nameMatches = useNameMatch()
  // The picker only reports the search text, so the filtering happens here.
  const found = others.filter(({ title }) => nameMatches(title, search))
  return (
    <div className="grid gap-1.5">
      <span id={id} className="text-label">
        {t(($) => $.members.guest_projects_label)}
      </span>
      <div role="group" aria-labelledby={id} className="flex flex-wrap items-center gap-1.5">
        {shown.map((project) => (
          <span
            key={project.id}
            className="flex h-7 max-w-full items-center gap-1.5 rounded-button bg-muted pl-2 text-label font-normal"
          >
            <ProjectIcon project={project} />
            <span className="truncate">{project.title}</span>
            <Button
              variant="ghost"
              size="icon-xs"
              aria-label={t(($) => $.members.guest_projects_remove, { project: project.title })}
              onClick={() => onChange(selected.filter((other) => other !== project.id))}
            >
              <X size={12} />
            </Button>
          </span>
        ))}
        {others.length > 0 && (
          <PropertyPicker
            open={open}
            onOpenChange={setOpen}
            align="start"
            width="w-64"
            searchable
            onSearchChange={setSearch}
            triggerRender={<Button variant="outline" size="sm" />}
            trigger={
              <>
                <Plus size={14} />
                {t(($) => $.members.guest_projects_add)}
              </>
            }
          >
            {found.map((project) => (
              <PickerItem
                key={project.id}
                truncationTooltip={project.title}
                onClick={() => {
                  // Extends `selected`, not `shown`, so that ids without a chip survive. With "a"
                  // and "z" selected and "z" missing from `projects`, adding "b" gives "a", "z",
                  // "b".
                  onChange([...selected, project.id])
                  setOpen(false)
                }}
              >
                <ProjectIcon project={project} />
                <span className="truncate">{project.title}</span>
              </PickerItem>
            ))}
            {found.length === 0 && <PickerEmpty />}
          </PropertyPicker>
        )}
      </div>
      <p className="text-caption text-muted-foreground">{t(($) => $.members.guest_projects_hint)}</p>
    </div>
  )
}
