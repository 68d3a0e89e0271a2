/*
 * Builds the values by which issues can be filtered, with their labels and icons, for each
 * built-in field. The hooks read people, agents, squads, projects and labels from queries, and the
 * catalog turns them into options when a field is first asked for. The options are then kept until
 * one of the inputs changes, when a new catalog with an empty cache replaces the old one. Callers
 * must therefore use the catalog of the current render.
 */
import { agentListOptions } from '@quorvel/core/agents/agent-list.ts'
import { useStatusOptions } from '@quorvel/core/issue-statuses/use-status-options.ts'
import { actorValue } from '@quorvel/core/issues/filters/actor-value.ts'
import {
  DUE_DATE_FILTERS,
  FILTER_NONE_VALUE,
  type FilterDimension,
  isFilterDimension,
  ISSUE_RELATION_FILTERS,
  PRIORITY_DISPLAY_ORDER,
} from '@quorvel/core/issues/filters/dimensions.ts'
import { labelListOptions } from '@quorvel/core/labels/label-queries.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { projectListOptions } from '@quorvel/core/projects/project-list.ts'
import { PROJECT_STATUS_ORDER } from '@quorvel/core/projects/project-vocabulary.ts'
import { squadListOptions } from '@quorvel/core/squads/squad-list.ts'
import { memberListOptions } from '@quorvel/core/workspace/members.ts'
import { useQuery } from '@tanstack/react-query'
import { FolderMinus, UserRoundMinus } from 'lucide-react'
import { useMemo, type ReactNode } from 'react'
import { ActorAvatar } from '../../actors/actor-avatar.tsx'
import { ActorChoiceLabel } from '../../actors/actor-sections.tsx'
import { ColorDot } from '../../appearance/color-dot.tsx'
import { ProjectIcon } from '../../projects/components/project-icon.tsx'
import { PROJECT_STATUS_CONFIG, useProjectStatusLabels } from '../../projects/components/project-status-config.ts'
import { FieldIcon } from '../fields/field-icon.tsx'
import { PriorityIcon } from '../glyphs/priority-icon.tsx'
import { StatusIcon } from '../glyphs/status-icon.tsx'
import { DUE_DATE_LABEL_KEY, RELATION_ICON, RELATION_LABEL } from './filter-fields.tsx'

/** A value for filtering a field, in the format of stored conditions. */
export interface FilterOption {
  /**
   * Comes from an id, a key or a constant, so a filter still works after its label is translated
   * or renamed.
   */
  value: string
  label: string
  icon: ReactNode
  /** Rendered instead of the icon and label, in lists. */
  content?: ReactNode
  /** The heading above people, agents or squads. */
  group?: string
}

/** Returns the options of a built-in field. Custom properties have none here. */
export type FilterValueCatalog = (field: string) => readonly FilterOption[]

/**
 * Hidden from screen readers, because the label beside it already names the status.
 */
const ProjectStatusDot = ({ status }: { status: keyof typeof PROJECT_STATUS_CONFIG }) => (
  <span aria-hidden className={`size-2 flex-none rounded-full ${PROJECT_STATUS_CONFIG[status].dotColor}`} />
)

/**
 * The common shape of the three kinds of actors, so that the same code can render them all.
 * Members have a `user_id` instead of an `id`, which is mapped below.
 */
export interface NamedActor {
  type: 'member' | 'agent' | 'squad'
  id: string
  name: string
}

/**
 * A constant, so that the default is the same array on each render. A new `[]` while a query has
 * no data would change the dependencies of the catalog's `useMemo`, and so discard the options
 * that were already listed.
 */
const noActors: NamedActor[] = []
const noOptions: readonly FilterOption[] = []
/**
 * A missing or null `archived_at` means that the agent or squad is still in use. Members aren't
 * filtered in this way.
 */
const isInUse = ({ archived_at }: { archived_at?: string | null }) => !archived_at

/** Returns all people, agents and squads by whom issues can be filtered, in menu order. */
export function useFilterActors(enabled = true) {
  const ws = useWorkspaceId()
  // Hooks must not be called conditionally, so `enabled` changes the id that is passed to the
  // queries instead of skipping them.
  const asked = enabled ? ws : ''
  const { data: members = noActors } = useQuery({
    ...memberListOptions(asked),
    select: selectMembers,
  })
  const { data: agents = noActors } = useQuery({ ...agentListOptions(asked), select: selectAgents })
  const { data: squads = noActors } = useQuery({ ...squadListOptions(asked), select: selectSquads })
  return { members, agents, squads }
}

/**
 * These selectors are declared outside the hook to keep their identity. React Query runs `select`
 * again when the function changes, so inline functions would map all people again on each render.
 */
const selectMembers = (members: readonly { user_id: string; name: string }[]) =>
  members.map(({ user_id, name }): NamedActor => ({ type: 'member', id: user_id, name }))
const selectAgents = (agents: readonly { id: string; name: string; archived_at?: string | null }[]) =>
  agents.filter(isInUse).map(({ id, name }): NamedActor => ({ type: 'agent', id, name }))
const selectSquads = (squads: readonly { id: string; name: string; archived_at?: string | null }[]) =>
  squads.filter(isInUse).map(({ id, name }): NamedActor => ({ type: 'squad', id, name }))

/**
 * Wraps the functions that build the options in a cache that lives as long as the returned
 * catalog. Asking for "label" twice maps the labels once and returns the same array both times.
 */
function listOnFirstUse(list: Record<FilterDimension, () => readonly FilterOption[]>): FilterValueCatalog {
  const listed = new Map<string, readonly FilterOption[]>()
  return (field) => {
    // Also narrows `field` to a key of `list`. Without this check, the id of a custom property
    // would lead to calling undefined.
    if (!isFilterDimension(field)) return noOptions
    // An empty list is cached as well, because only undefined makes `??` build the options.
    const options = listed.get(field) ?? list[field]()
    listed.set(field, options)
    return options
  }
}

/**
 * Lists the options of a field when they are first asked for, because a workspace can have thousands of people and
 * projects. `enabled` only affects people, projects and labels, which have to be loaded.
 */
export function useFilterValueCatalog(enabled: boolean): FilterValueCatalog {
  const { t } = useT('issues')
  const ws = useWorkspaceId()
  const statuses = useStatusOptions(ws)
  const projectStatusLabels = useProjectStatusLabels()
  const { members, agents, squads } = useFilterActors(enabled)
  // This inline `select` does run on each render, but it only picks an array from the cached data,
  // so `projects` stays the same object while the data doesn't change. It has no default, since
  // undefined is a stable dependency too.
  const { data: projects } = useQuery({ ...projectListOptions(enabled ? ws : ''), select: (list) => list.projects })
  const { data: labels } = useQuery(labelListOptions(enabled ? ws : '', 'issue'))

  // The cached options contain translated labels and loaded names, so everything they are built
  // from must be a dependency. If `projects` were left out, a list that was opened before the
  // projects arrived would stay without them.
  return useMemo(() => {
    // Toggling an assignee or creator passes this value to `parseActorValue`, so it must come from
    // `actorValue` and can't be the bare id.
    const actors = (group: string, list: readonly NamedActor[]) =>
      list.map((actor) => ({
        value: actorValue(actor),
        label: actor.name,
        group,
        icon: <ActorAvatar actorType={actor.type} actorId={actor.id} size="xs" profileLink={false} />,
        content: <ActorChoiceLabel {...actor} />,
      }))
    // Creators are people and agents only. Assignees use the same list and add the squads after
    // it.
    const people = () => [
      ...actors(
        t(($) => $.filters.members_group),
        members,
      ),
      ...actors(
        t(($) => $.filters.agents_group),
        agents,
      ),
    ]
    // Nothing is built here yet. Each entry is a function, so a menu that only shows priorities
    // doesn't create an avatar for each person.
    return listOnFirstUse({
      status: () =>
        statuses.map(({ key, label, category, color, icon }) => ({
          value: key,
          label,
          icon: <StatusIcon status={key} {...{ category, color, icon }} className="size-3.5" />,
        })),
      // `defaultValue` shows the stored key if it has no translation. Relations and due dates do
      // the same.
      priority: () =>
        PRIORITY_DISPLAY_ORDER.map((priority) => ({
          value: priority,
          label: t(($) => $.priority[priority], { defaultValue: priority }),
          icon: <PriorityIcon priority={priority} />,
        })),
      // The option for no assignee comes first and has no `group`, so it doesn't belong under any
      // of the headings for people, agents and squads.
      assignee: () => [
        { value: FILTER_NONE_VALUE, label: t(($) => $.filters.no_assignee), icon: <UserRoundMinus size={14} /> },
        ...people(),
        ...actors(
          t(($) => $.filters.squads_group),
          squads,
        ),
      ],
      creator: people,
      // Until the projects are loaded, this list has only the option for no project. Their arrival
      // creates a new catalog, which lists them.
      project: () => [
        { value: FILTER_NONE_VALUE, label: t(($) => $.filters.no_project), icon: <FolderMinus size={14} /> },
        ...(projects ?? []).map((project) => ({
          value: project.id,
          label: project.title,
          icon: <ProjectIcon project={project} />,
        })),
      ],
      // The order comes from the constant and not from the labels, and a status without a label
      // shows its key.
      projectStatus: () =>
        PROJECT_STATUS_ORDER.map((status) => ({
          value: status,
          label: projectStatusLabels[status] ?? status,
          icon: <ProjectStatusDot status={status} />,
        })),
      label: () =>
        (labels ?? []).map(({ id, name, color }) => ({
          value: id,
          label: name,
          icon: <ColorDot color={color} />,
        })),
      relation: () =>
        ISSUE_RELATION_FILTERS.map((relation) => {
          // JSX treats lower-case names as HTML elements, so the component needs a capitalized
          // variable.
          const Icon = RELATION_ICON[relation]
          return {
            value: relation,
            label: t(($) => $.filters[RELATION_LABEL[relation]], { defaultValue: relation }),
            icon: <Icon size={14} />,
          }
        }),
      dueDate: () =>
        DUE_DATE_FILTERS.map((bucket) => ({
          value: bucket,
          label: t(($) => $.filters[DUE_DATE_LABEL_KEY[bucket]], { defaultValue: bucket }),
          icon: <FieldIcon field="due_date" size={14} />,
        })),
    })
  }, [t, statuses, projectStatusLabels, members, agents, squads, projects, labels])
}
