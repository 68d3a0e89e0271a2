/*
 * Shows a project's properties as labelled rows and hands edits to the parent. The panel keeps no
 * copy of the project: each row reads its value from the `project` prop, and the status, priority,
 * lead and date rows send a patch through `onUpdate`. The access control gets only the project,
 * and the workflow control gets `onOpenWorkflow`, so neither of them is given `onUpdate`. In
 * read-only mode the same controls are rendered inside `Locked`, so both modes share one set of
 * rows.
 */
import { useActorName } from '@quorvel/core/actors/use-actor-name.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { Project } from '@quorvel/core/types/project.ts'
import { Lock } from 'lucide-react'
import type { ReactNode } from 'react'
import { ActorAvatar } from '../../actors/actor-avatar.tsx'
import { ObjectPanelSection, ObjectProperty } from '../../layout/object-page/object-panel.tsx'
import { PICKER_TRIGGER_CLASS } from '../../pickers/property-picker.tsx'
import { ProjectWorkflowControl } from '../../workflows/project-workflow-control.tsx'
import { ProjectAccessControl } from '../access/project-access-control.tsx'
import { ProjectLeadPicker } from '../fields/lead-picker.tsx'
import type { ProjectPatch } from '../fields/project-badges.tsx'
import { ProjectDueDatePicker, ProjectStartDatePicker } from '../fields/project-date-pickers.tsx'
import {
  ProjectPriorityLabel,
  ProjectPriorityMenu,
  ProjectStatusLabel,
  ProjectStatusMenu,
} from '../fields/project-value-menus.tsx'
import { useFormatRelativeDate } from '../fields/use-format-relative-date.ts'

interface ProjectPropertiesPanelProps {
  project: Project
  /**
   * Status and priority changes arrive as a patch with just the changed field, for example `{
   * status }`, so the receiver has to merge the patch into the project and not replace the project
   * with it.
   */
  onUpdate: (change: ProjectPatch) => void
  onOpenWorkflow: () => void
  /**
   * Counts as false when left out, so a caller whose user may not edit has to pass true. It locks
   * the seven editable rows and adds the note at the bottom.
   */
  readOnly?: boolean
}

export function ProjectPropertiesPanel({
  project,
  onUpdate,
  onOpenWorkflow,
  readOnly = false,
}: ProjectPropertiesPanelProps) {
  const { t } = useT('projects')
  // The label of the workflow row belongs to the issue texts, so a second translator is needed
  // beside the one for projects.
  const { t: ofIssues } = useT('issues')
  // A project without a priority counts as 'none'. The menu and its label both take this one
  // value, so that the selected entry and the visible text agree.
  const priority = project.priority ?? 'none'
  // Each editable row has to pass its control through this function: a new row that leaves it out
  // would stay usable in read-only mode. The archive row does without it, because it offers
  // nothing to edit.
  const value = (control: ReactNode) => (readOnly ? <Locked>{control}</Locked> : control)
  return (
    <ObjectPanelSection title={t(($) => $.detail.section_properties)}>
      <ObjectProperty label={t(($) => $.table.status)}>
        {value(
          <ProjectStatusMenu
            value={project.status}
            onChange={(status) => onUpdate({ status })}
            triggerRender={
              <button type="button" className={PICKER_TRIGGER_CLASS}>
                <ProjectStatusLabel status={project.status} />
              </button>
            }
          />,
        )}
      </ObjectProperty>
      <ObjectProperty label={t(($) => $.table.priority)}>
        {value(
          <ProjectPriorityMenu
            value={priority}
            onChange={(next) => onUpdate({ priority: next })}
            triggerRender={
              <button type="button" className={PICKER_TRIGGER_CLASS}>
                <ProjectPriorityLabel priority={priority} />
              </button>
            }
          />,
        )}
      </ObjectProperty>
      <ObjectProperty label={t(($) => $.table.lead)}>
        {value(
          <ProjectLeadPicker
            project={project}
            handleUpdate={onUpdate}
            renderTrigger={(name) => (
              <button type="button" className={`${PICKER_TRIGGER_CLASS} disabled:cursor-default`}>
                <Lead project={project} name={name} />
              </button>
            )}
          />,
        )}
      </ObjectProperty>
      <ObjectProperty label={t(($) => $.access.label)}>
        {value(<ProjectAccessControl project={project} />)}
      </ObjectProperty>
      <ObjectProperty label={t(($) => $.detail.prop_start_date)}>
        {value(<ProjectStartDatePicker startDate={project.start_date ?? null} onUpdate={onUpdate} />)}
      </ObjectProperty>
      <ObjectProperty label={t(($) => $.detail.prop_due_date)}>
        {value(<ProjectDueDatePicker dueDate={project.due_date ?? null} onUpdate={onUpdate} />)}
      </ObjectProperty>
      <ObjectProperty label={ofIssues(($) => $.workflows.project.label)}>
        {value(<ProjectWorkflowControl project={project} onOpen={onOpenWorkflow} />)}
      </ObjectProperty>
      {project.archived_at && <ArchivedProperty project={project} archivedAt={project.archived_at} />}
      {readOnly && <p className="pt-2 text-caption text-muted-foreground">{t(($) => $.detail.guest_readonly_note)}</p>}
    </ObjectPanelSection>
  )
}

/** Makes a control inert, for users who can see a value but not change it. */
const Locked = ({ children }: { children: ReactNode }) => (
  <>
    <div inert className="-ml-1.5 min-w-0 [&>*]:mx-0">
      {children}
    </div>
    <Lock size={12} aria-hidden className="flex-none text-faint-foreground" />
  </>
)

/**
 * Fills the trigger button of the lead picker. The avatar is found through the project's own
 * fields, while the name is handed in by the picker and may be null, which leaves the avatar
 * without text.
 */
function Lead({ project: { lead_type: type, lead_id: id }, name }: { project: Project; name: string | null }) {
  const { t } = useT('projects')
  // A lead is a pair of type and id. If either is missing, the avatar can't be looked up, so the
  // placeholder appears even if a name was passed.
  if (!type || !id) return <span className="truncate text-muted-foreground">{t(($) => $.lead.no_lead)}</span>
  return (
    <>
      <ActorAvatar actorType={type} actorId={id} size="xs" enableHoverCard showStatusDot profileLink={false} />
      <span className="truncate">{name}</span>
    </>
  )
}

/**
 * Shows when a project was archived and, if known, by whom. The panel renders it only if
 * `archived_at` is set, and passes that value separately so that it is a plain string here and
 * needs no null check.
 */
function ArchivedProperty({ project, archivedAt }: { project: Project; archivedAt: string }) {
  const { t } = useT('projects')
  const formatDate = useFormatRelativeDate()
  const { getActorName } = useActorName()
  // The date doesn't depend on these two. Unless both are set, the dot, avatar and name are
  // dropped together and the date stands alone.
  const { archived_by_type: type, archived_by_id: id } = project
  return (
    <ObjectProperty label={t(($) => $.archive.prop_label)}>
      <span className="text-label font-normal tabular-nums">{formatDate(archivedAt)}</span>
      {type && id && (
        <span className="flex min-w-0 items-center gap-1.5 text-label font-normal">
          ·
          <ActorAvatar actorType={type} actorId={id} size="xs" enableHoverCard profileLink={false} />
          <span className="truncate">{getActorName(type, id)}</span>
        </span>
      )}
    </ObjectProperty>
  )
}
