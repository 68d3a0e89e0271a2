/*
 * Lets a person choose a project, or none, from a searchable list. The project list comes from the
 * query cache, is reduced to the selectable projects and then filtered by the search text. A
 * choice is reported through `onUpdate` and closes the picker; the chosen project itself is never
 * stored here but comes back in as `projectId`. The exported picker is this implementation wrapped
 * by `deferPicker`.
 */
import { useNameMatch } from '@quorvel/core/lib/pinyin.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { projectListOptions } from '@quorvel/core/projects/project-list.ts'
import { isProjectArchived, selectableProjects } from '@quorvel/core/projects/project-rules.ts'
import { useQuery } from '@tanstack/react-query'
import { FolderKanban } from 'lucide-react'
import { useMemo, useState } from 'react'
import { deferPicker } from '../../pickers/defer-picker.tsx'
import { LongList } from '../../pickers/long-list.tsx'
import { PickerEmpty, PickerItem } from '../../pickers/picker-item.tsx'
import type { PickerProps } from '../../pickers/picker-props.ts'
import { PICKER_TRIGGER_CLASS, PropertyPicker } from '../../pickers/property-picker.tsx'
import { usePickerOpen } from '../../pickers/use-picker-open.ts'
import { ArchivedProjectTag } from './archived-project-tag.tsx'
import { ProjectIcon } from './project-icon.tsx'

export interface ProjectPickerProps extends PickerProps<{ project_id: string | null }> {
  /** Undefined if the picker is for several issues in different projects. */
  projectId: string | null | undefined
  /**
   * Keeps the picker closed even if `open` or `defaultOpen` is set.
   */
  disabled?: boolean
  defaultOpen?: boolean
}

/**
 * The props left in `place` go to `PropertyPicker` unchanged. `projectId` has three cases: an id
 * marks that project's row, null marks the "no project" row, and undefined marks no row.
 */
function ProjectPickerImpl({
  projectId,
  onUpdate,
  disabled = false,
  trigger,
  triggerRender,
  open: givenOpen,
  onOpenChange,
  defaultOpen,
  align = 'start',
  ...place
}: ProjectPickerProps) {
  const { t } = useT('projects')
  // The open state can be given by the caller through `open` and `onOpenChange`, or start from
  // `defaultOpen`.
  const [open, setOpen] = usePickerOpen({ open: givenOpen, onOpenChange, defaultOpen })
  const [search, setSearch] = useState('')
  const { data } = useQuery(projectListOptions(useWorkspaceId()))
  const nameMatches = useNameMatch()
  // `projectId` is passed along so that the chosen project stays in the list even if it is
  // archived. The search still applies to it.
  const shown = useMemo(
    () => selectableProjects(data?.projects ?? [], projectId).filter(({ title }) => nameMatches(title, search)),
    [data, projectId, search, nameMatches],
  )
  // Looked up in the full list and not in `shown`, because the trigger must keep its title while a
  // search hides the row.
  const current = data?.projects.find(({ id }) => id === projectId)
  // Also true while the list is loading, as undefined isn't 0. The text for an empty workspace
  // thus appears only once the list is known to be empty.
  const hasProjects = data?.projects.length !== 0

  // Choosing the current project again also calls `onUpdate`, so callers that care have to compare
  // the ids themselves.
  const pick = (project_id: string | null) => {
    onUpdate({ project_id })
    setOpen(false)
  }
  // Used twice: in the trigger if no project is found for `projectId`, and as the first row of the
  // list.
  const noProject = (
    <>
      {/* With the margin, this icon is as wide as a project's icon, so that the names in the list are aligned. */}
      <FolderKanban size={14} className="mx-px flex-none text-muted-foreground" />
      <span className="truncate text-muted-foreground">{t(($) => $.picker.no_project)}</span>
    </>
  )
  // "No project" is outside the filtered list and stays visible during a search. The text for no
  // matches needs a search that isn't blank; the one for an empty workspace needs a loaded list
  // without projects, so the two never show together.
  return (
    <PropertyPicker
      {...place}
      align={align}
      open={open && !disabled}
      onOpenChange={(next) => !disabled && setOpen(next)}
      width="w-52"
      searchable
      searchPlaceholder={t(($) => $.picker.search_placeholder)}
      onSearchChange={setSearch}
      triggerRender={triggerRender ?? <button type="button" disabled={disabled} className={PICKER_TRIGGER_CLASS} />}
      trigger={
        trigger ??
        (current ? (
          <>
            <ProjectIcon project={current} />
            <span className="truncate">{current.title}</span>
          </>
        ) : (
          noProject
        ))
      }
    >
      <PickerItem emptyValue selected={projectId === null} onClick={() => pick(null)}>
        {noProject}
      </PickerItem>
      <LongList entries={shown}>
        {(project) => (
          <PickerItem
            key={project.id}
            selected={project.id === projectId}
            truncationTooltip={project.title}
            onClick={() => pick(project.id)}
          >
            <ProjectIcon project={project} />
            <span className="truncate">{project.title}</span>
            {isProjectArchived(project) && <ArchivedProjectTag />}
          </PickerItem>
        )}
      </LongList>
      {!hasProjects && (
        <div className="px-2 py-3 text-center text-label font-normal text-muted-foreground">
          {t(($) => $.picker.empty)}
        </div>
      )}
      {hasProjects && shown.length === 0 && search.trim() !== '' && <PickerEmpty />}
    </PropertyPicker>
  )
}

/** Picker for the project of an issue or autopilot. */
export const ProjectPicker = deferPicker(ProjectPickerImpl)
