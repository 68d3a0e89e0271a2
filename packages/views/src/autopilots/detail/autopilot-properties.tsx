/*
 * Shows the settings of an autopilot as labelled rows and lets people with write access change
 * them in place. The controls hand a partial change to one `save` helper, which adds the id, sends
 * the mutation and shows a toast if it fails. No edited value is kept in local state here, so a
 * row shows a new value only once the `autopilot` prop has changed. Without write access the same
 * values appear without pickers, and the status switch is disabled. The project row loads its
 * record by id, separately from the autopilot.
 */
import { useActorName } from '@quorvel/core/actors/use-actor-name.ts'
import type { Autopilot, AutopilotInput } from '@quorvel/core/api/endpoints/autopilots.ts'
import { useUpdateAutopilot } from '@quorvel/core/autopilots/autopilot-mutations.ts'
import { visibleRecord } from '@quorvel/core/issues/refs/use-issue-read-state.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { projectDetailOptions } from '@quorvel/core/projects/project-list.ts'
import type { ActorType } from '@quorvel/core/types/actor.ts'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuRadioGroup,
  DropdownMenuRadioItem,
  DropdownMenuTrigger,
} from '@quorvel/ui/components/dropdown-menu.tsx'
import { Skeleton } from '@quorvel/ui/components/skeleton.tsx'
import { Switch } from '@quorvel/ui/components/switch.tsx'
import { TooltipHint } from '@quorvel/ui/components/tooltip-hint.tsx'
import { useQuery } from '@tanstack/react-query'
import { ArrowUpRight } from 'lucide-react'
import { toast } from 'sonner'
import { ActorAvatar } from '../../actors/actor-avatar.tsx'
import { ObjectProperty } from '../../layout/object-page/object-panel.tsx'
import { AppLink } from '../../navigation/app-link.tsx'
import { PICKER_TRIGGER_CLASS } from '../../pickers/property-picker.tsx'
import { ProjectIcon } from '../../projects/components/project-icon.tsx'
import { ProjectPicker } from '../../projects/components/project-picker.tsx'
import { OUTPUT_MODES, useAutopilotWords } from '../autopilot-display.tsx'
import { AgentPicker } from '../pickers/agent-picker.tsx'
import { SubscribersProperty } from './subscribers-property.tsx'

interface AutopilotPropertiesProps {
  autopilot: Autopilot
  canWrite: boolean
}

/** The rows of the properties panel. Each change is saved immediately. */
export function AutopilotProperties({ autopilot, canWrite }: AutopilotPropertiesProps) {
  const { t } = useT('autopilots')
  const words = useAutopilotWords()
  const { mutateAsync: update } = useUpdateAutopilot()
  const { id, status, assignee_type, assignee_id, execution_mode } = autopilot
  // Uses `mutateAsync`, because the callbacks of `mutate` aren't called if another change follows.
  const save = (change: AutopilotInput) =>
    void update({ id, ...change }).catch(() => toast.error(t(($) => $.dialog.toast_update_failed)))
  // Everything but 'active' counts as off, including 'archived', which also locks the switch. The
  // switch's label names what a press would do, so an active autopilot gets the pause label, while
  // the text beside it names the present status.
  const isActive = status === 'active'
  // The pickers compare a choice with the current value first, so choosing the same one again
  // sends no request. For the assignee both type and id count: going from agent "7" to squad "7"
  // is saved, although the id is equal. The subscribers row exists only in the mode
  // 'create_issue'.
  return (
    <>
      <ObjectProperty label={t(($) => $.page.table.status)}>
        <Switch
          size="sm"
          checked={isActive}
          disabled={!canWrite || status === 'archived'}
          aria-label={isActive ? t(($) => $.detail.pause_aria) : t(($) => $.detail.activate_aria)}
          onCheckedChange={(on) => save({ status: on ? 'active' : 'paused' })}
        />
        {words.status(status)}
      </ObjectProperty>
      <ObjectProperty label={t(($) => $.detail.field_agent)}>
        {canWrite ? (
          <AgentPicker
            assignee={{ type: assignee_type === 'squad' ? 'squad' : 'agent', id: assignee_id }}
            align="end"
            onChange={(next) =>
              (next.type !== assignee_type || next.id !== assignee_id) &&
              save({ assignee_type: next.type, assignee_id: next.id })
            }
          />
        ) : (
          <ActorValue type={assignee_type} id={assignee_id} />
        )}
      </ObjectProperty>
      <ObjectProperty label={t(($) => $.detail.field_output_mode)}>
        {canWrite ? (
          <DropdownMenu>
            <DropdownMenuTrigger render={<button type="button" className={PICKER_TRIGGER_CLASS} />}>
              <ModeValue mode={execution_mode} />
            </DropdownMenuTrigger>
            <DropdownMenuContent align="end">
              <DropdownMenuRadioGroup
                value={execution_mode}
                onValueChange={(mode: string) => mode !== execution_mode && save({ execution_mode: mode })}
              >
                {OUTPUT_MODES.map(({ mode }) => (
                  <DropdownMenuRadioItem key={mode} value={mode}>
                    <ModeValue mode={mode} />
                  </DropdownMenuRadioItem>
                ))}
              </DropdownMenuRadioGroup>
            </DropdownMenuContent>
          </DropdownMenu>
        ) : (
          <ModeValue mode={execution_mode} />
        )}
      </ObjectProperty>
      <ObjectProperty label={t(($) => $.detail.field_project)}>
        <ProjectValue
          projectId={autopilot.project_id}
          onChange={canWrite ? (project_id) => save({ project_id }) : undefined}
        />
      </ObjectProperty>
      {execution_mode === 'create_issue' && (
        <ObjectProperty label={t(($) => $.detail.field_subscribers)}>
          <SubscribersProperty autopilot={autopilot} canWrite={canWrite} />
        </ObjectProperty>
      )}
      <ObjectProperty label={t(($) => $.detail.field_created_by)}>
        <ActorValue type={autopilot.created_by_type} id={autopilot.created_by_id} hasCard />
      </ObjectProperty>
    </>
  )
}

/**
 * Used for the menu's trigger, its entries and the read-only row, so a mode looks the same in all
 * three.
 */
function ModeValue({ mode }: { mode: string }) {
  const words = useAutopilotWords()
  // A mode that isn't in `OUTPUT_MODES` gives undefined here. It is then shown without an icon,
  // but still with its text.
  const Icon = OUTPUT_MODES.find((other) => other.mode === mode)?.icon
  return (
    <>
      {Icon && <Icon size={16} aria-hidden className="flex-none text-muted-foreground" />}
      <span className="truncate">{words.executionMode(mode)}</span>
    </>
  )
}

/**
 * The default of `hasCard` reads `type`, so `type` has to stay before it in the pattern. Agents
 * get a hover card by default and other actors don't. The row for the creator passes `hasCard`
 * itself, so a creator of another type has a card too.
 */
function ActorValue({ type, id, hasCard = type === 'agent' }: { type: ActorType; id: string; hasCard?: boolean }) {
  const { getActorName } = useActorName()
  return (
    <>
      <ActorAvatar actorType={type} actorId={id} size="xs" enableHoverCard={hasCard} showStatusDot />
      <span className="truncate">{getActorName(type, id)}</span>
    </>
  )
}

interface ProjectValueProps {
  /**
   * Null means that the autopilot has no project.
   */
  projectId: string | null
  /** Saves the selected project. Undefined if the user can't edit the autopilot. */
  onChange: ((projectId: string | null) => void) | undefined
}

/**
 * Shows the project as the trigger of a picker, or as plain content if `onChange` is undefined.
 * The link to the project is added in both cases.
 */
function ProjectValue({ projectId, onChange }: ProjectValueProps) {
  const { t } = useT('autopilots')
  const paths = useWorkspacePaths()
  // A hook can't be skipped, so this runs without a project as well. Its result doesn't matter
  // then, because `!projectId` is tested first below.
  const read = useQuery(projectDetailOptions(useWorkspaceId(), projectId ?? ''))
  const project = visibleRecord(read)
  // The order of the cases matters. A usable record is tested before the error, so a project that
  // can still be shown isn't replaced by the unavailable text. The skeleton is left for an id that
  // has neither a record nor an error yet.
  const value = !projectId ? (
    <span className="text-muted-foreground">{t(($) => $.detail.no_project)}</span>
  ) : project ? (
    <>
      <ProjectIcon project={project} />
      <span className="truncate">{project.title}</span>
    </>
  ) : read.isError ? (
    <span className="text-muted-foreground">{t(($) => $.detail.project_unavailable)}</span>
  ) : (
    <Skeleton className="h-3 w-20" />
  )
  // Serves as both the tooltip and the accessible name, since the link contains nothing but a
  // hidden icon.
  const openProject = t(($) => $.detail.open_project)
  // The link is a sibling of the picker rather than part of its trigger, so a click on it doesn't
  // open the picker. It waits for the record, whose title it needs for the new tab.
  return (
    <>
      {onChange ? (
        <ProjectPicker
          projectId={projectId}
          align="end"
          trigger={value}
          onUpdate={({ project_id }) => project_id !== projectId && onChange(project_id)}
        />
      ) : (
        value
      )}
      {projectId && project && (
        <TooltipHint label={openProject}>
          <AppLink
            href={paths.projectDetail(projectId)}
            newTabTitle={project.title}
            aria-label={openProject}
            className="ml-auto grid size-6 flex-none place-items-center rounded-sm text-muted-foreground hover:bg-accent hover:text-foreground"
          >
            <ArrowUpRight size={14} aria-hidden />
          </AppLink>
        </TooltipHint>
      )}
    </>
  )
}
