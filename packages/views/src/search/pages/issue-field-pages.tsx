/*
 * Lists the values of one issue field as palette options and writes the picked value to a single
 * issue or to a selection. The pages get `issues` and a write function from
 * `useIssueTargetWriter`, so they rarely need to tell the two kinds of target apart. Most of them
 * compare the issues with `sharedValue` to find the option to mark as current. Writes pass through
 * the writer's confirmation step, and the writer also reports failures. Status and assignee picks
 * leave a note for the inbox as well.
 */
import { noteInboxBarAction, type InboxBarAction } from '@quorvel/core/inbox/bar-action-notes.ts'
import { useIssueStatusOptions } from '@quorvel/core/issue-workflows/use-issue-status-options.ts'
import { useIssueWorkflows } from '@quorvel/core/issue-workflows/workflow-list.ts'
import { PRIORITY_DISPLAY_ORDER } from '@quorvel/core/issues/filters/dimensions.ts'
import { REMOVE_PARENT } from '@quorvel/core/issues/mutations/update-issue.ts'
import { sharedWorkflowStatusKeys } from '@quorvel/core/issues/queries/workflow-statuses.ts'
import { addDaysDateOnly, todayDateOnly } from '@quorvel/core/lib/dates.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { projectListOptions } from '@quorvel/core/projects/project-list.ts'
import { useQuery } from '@tanstack/react-query'
import { CalendarX2, CircleSlash, Lock, Unlink, UserRoundMinus } from 'lucide-react'
import { ActorMark } from '../../actors/actor-mark.tsx'
import { FieldIcon } from '../../issues/fields/field-icon.tsx'
import { PriorityIcon } from '../../issues/glyphs/priority-icon.tsx'
import { StatusIcon } from '../../issues/glyphs/status-icon.tsx'
import { sharedValue } from '../../issues/batch/common-issue-fields.ts'
import { useIssueTargetWriter } from '../commands/issue-target-writer.ts'
import { type IssueTarget, targetIssues } from '../commands/issue-target.ts'
import { useActorDirectory } from '../root/actor-directory.ts'
import { RowHint } from '../shell/palette-list.tsx'
import { AgentPresenceText } from '../shell/result-rows.tsx'
import { FoundIssues } from './found-issues.tsx'
import { OptionList, type PaletteOption } from './option-list.tsx'
import { useProjectOptions } from './project-options.tsx'

export interface IssueFieldPageProps {
  target: IssueTarget
  query: string
}

/**
 * Tells the inbox which action was performed on the issue. Its message about the issue's notification names the action.
 */
function noteForInbox(target: IssueTarget, action: InboxBarAction): void {
  // Picks for a selection leave no note.
  if (target.kind === 'single') noteInboxBarAction(target.issue.id, action)
}

/**
 * Returns the project that all issues belong to. Its workflow defines their statuses. Null if they have no project,
 * undefined if their projects differ.
 */
function sharedProjectIdOf(target: IssueTarget): string | null | undefined {
  if (target.kind === 'single') return target.issue.project_id ?? null
  return sharedValue(target.issues, ({ project_id }) => project_id ?? null) ?? undefined
}

/**
 * Statuses depend on the workflow of a project. With one known project, its options are listed as
 * they are. Otherwise the list is narrowed to the keys that `sharedWorkflowStatusKeys` returns for
 * the selected issues.
 */
export function IssueStatusPage({ target, query }: IssueFieldPageProps) {
  const { t } = useT('search')
  const ws = useWorkspaceId()
  const { issues, apply } = useIssueTargetWriter(target)
  const current = sharedValue(issues, ({ status }) => status)
  const projectId = sharedProjectIdOf(target)
  // A selection passes null as its current status, even if its issues share one.
  const { options } = useIssueStatusOptions(ws, projectId, target.kind === 'single' ? current : null)
  const isMixed = projectId === undefined
  const { workflows } = useIssueWorkflows(ws)
  // The project list serves only the narrowing below, so the workspace is passed only when that is
  // needed.
  const { data: projects } = useQuery(projectListOptions(isMixed ? ws : ''))
  // Null means no restriction, which differs from an empty set: that would hide each option. Until
  // the projects have loaded, the calculation runs with an empty list.
  const allowed = isMixed ? sharedWorkflowStatusKeys(workflows, projects?.projects ?? [], issues) : null

  const pick = (status: string) => {
    // The note comes before the write, so it is in place by the time the change takes effect.
    if (target.kind === 'single') noteForInbox(target, { type: 'status', status })
    apply({ status })
  }
  return (
    <OptionList
      heading={t(($) => $.pages.status)}
      query={query}
      options={options
        .filter(({ key }) => !allowed || allowed.has(key))
        .map(({ key, category, label, color, icon }) => ({
          value: `status:${key}`,
          label,
          keywords: [key.replaceAll('_', ' ')],
          icon: <StatusIcon status={key} category={category} color={color} icon={icon ?? null} />,
          isCurrent: key === current,
          onPick: () => pick(key),
        }))}
    />
  )
}

/**
 * Rows follow `PRIORITY_DISPLAY_ORDER`. The label is translated, so the raw key is added as a
 * keyword and can be matched in each language.
 */
export function IssuePriorityPage({ target, query }: IssueFieldPageProps) {
  const { t } = useT('search')
  const { t: issueText } = useT('issues')
  const { issues, apply } = useIssueTargetWriter(target)
  const current = sharedValue(issues, ({ priority }) => priority)
  return (
    <OptionList
      heading={t(($) => $.pages.priority)}
      query={query}
      options={PRIORITY_DISPLAY_ORDER.map((priority) => ({
        value: `priority:${priority}`,
        label: issueText(($) => $.priority[priority]),
        keywords: [priority],
        icon: <PriorityIcon priority={priority} />,
        isCurrent: priority === current,
        onPick: () => apply({ priority }),
      }))}
    />
  )
}

/**
 * Lower ranks come first in the agent list.
 */
const availabilityRank: Readonly<Record<string, number>> = { online: 0, unstable: 1, offline: 2 }
const UNKNOWN_AVAILABILITY_RANK = 3

/**
 * Shows agents, squads and members as separate lists, plus a row that removes the assignee. Agents
 * and squads are limited to assignable ones, while members are listed without a filter.
 */
export function IssueAssigneePage({ target, query }: IssueFieldPageProps) {
  const { t } = useT('search')
  const { t: issueText } = useT('issues')
  const { agents, squads, members } = useActorDirectory(true)
  const { issues, assign } = useIssueTargetWriter(target)
  // Type and ID are joined, because an ID alone would not tell `agent:7` from `member:7`. If
  // either part is missing, the issue counts as unassigned, and all such issues get the same key.
  const keyOf = (type: string | null | undefined, id: string | null | undefined) => (type && id ? `${type}:${id}` : '')
  const current = sharedValue(issues, ({ assignee_type, assignee_id }) => keyOf(assignee_type, assignee_id))

  // Builds the part that the three kinds of rows have in common. Callers spread the result and add
  // their own fields, such as the presence of an agent or the email of a member.
  const actor = (type: 'agent' | 'squad' | 'member', id: string, label: string): PaletteOption => ({
    value: `assignee:${type}:${id}`,
    type,
    label,
    icon: <ActorMark actorType={type} actorId={id} size="xs" showStatusDot />,
    isCurrent: current === keyOf(type, id),
    onPick() {
      noteForInbox(target, { type: 'assignee', assignee: { type, id } })
      assign(type, id)
    },
  })
  // A missing or unlisted availability gets 3 and sorts behind offline, which has 2.
  const rankOf = (availability: string | undefined) => availabilityRank[availability ?? ''] ?? UNKNOWN_AVAILABILITY_RANK
  const nobody: PaletteOption = {
    value: 'assignee:none',
    label: issueText(($) => $.pickers.assignee.trigger_unassigned),
    icon: <UserRoundMinus size={16} />,
    isMarked: false,
    isCurrent: current === '',
    // The inbox note uses a null assignee for the removal, while `assign` expects null for both
    // type and ID.
    onPick() {
      noteForInbox(target, { type: 'assignee', assignee: null })
      assign(null, null)
    },
  }
  // Created once and rendered at one of two places below, so that both positions show the same
  // row.
  const unassign = <OptionList heading={t(($) => $.pages.assignee)} query={query} options={[nobody]} />
  // Last while searching, because Enter chooses the first match: "na" for Nadia is also part of "Unassigned".
  const isSearching = query.trim() !== ''
  // Agents that are offline, online and unstable rank 2, 0 and 1, so they appear as online,
  // unstable, offline. The sort is stable, so agents of equal rank keep the order of the
  // directory. Private agents carry a lock.
  return (
    <>
      {!isSearching && unassign}
      <OptionList
        heading={issueText(($) => $.pickers.assignee.agents_group)}
        query={query}
        options={agents
          .filter(({ assignable }) => assignable)
          .toSorted((one, other) => rankOf(one.availability) - rankOf(other.availability))
          .map(({ agent, availability, runtimeLabel }) => ({
            ...actor('agent', agent.id, agent.name),
            detail: <AgentPresenceText availability={availability} runtimeLabel={runtimeLabel} />,
            trailing: agent.visibility === 'private' && (
              <RowHint>
                <Lock size={12} />
              </RowHint>
            ),
          }))}
      />
      <OptionList
        heading={issueText(($) => $.pickers.assignee.squads_group)}
        query={query}
        options={squads.filter(({ assignable }) => assignable).map(({ squad }) => actor('squad', squad.id, squad.name))}
      />
      <OptionList
        heading={issueText(($) => $.pickers.assignee.members_group)}
        query={query}
        options={members.map(({ user_id, name, email }) => ({
          ...actor('member', user_id, name),
          keywords: [email.toLowerCase()],
        }))}
      />
      {isSearching && unassign}
    </>
  )
}

export function IssueDueDatePage({ target, query }: IssueFieldPageProps) {
  const { t } = useT('search')
  const { t: issueText } = useT('issues')
  const { issues, apply } = useIssueTargetWriter(target)
  // The resolved date is shown at the end of the row, so the user sees which day a word such as
  // "tomorrow" stands for. No row is marked as current.
  const day = (id: string, label: string, due_date: string): PaletteOption => ({
    value: `due:${id}`,
    label,
    icon: <FieldIcon field="due_date" size={16} />,
    trailing: <RowHint>{due_date}</RowHint>,
    onPick: () => apply({ due_date }),
  })
  // Offered only if at least one of the issues has a due date. In a mixed selection it is written
  // to all of them.
  const clear: PaletteOption = {
    value: 'due:clear',
    label: issueText(($) => $.actions.due_clear),
    icon: <CalendarX2 size={16} />,
    onPick: () => apply({ due_date: null }),
  }
  // "Next week" means seven days from today and not the start of the calendar week: picked on a
  // Wednesday, it gives the following Wednesday.
  return (
    <OptionList
      heading={t(($) => $.pages.due_date)}
      query={query}
      options={[
        day(
          'today',
          issueText(($) => $.actions.due_today),
          todayDateOnly(),
        ),
        day(
          'tomorrow',
          issueText(($) => $.actions.due_tomorrow),
          addDaysDateOnly(1),
        ),
        day(
          'next-week',
          issueText(($) => $.actions.due_next_week),
          addDaysDateOnly(7),
        ),
        ...(issues.some(({ due_date }) => due_date) ? [clear] : []),
      ]}
    />
  )
}

export function IssueProjectPage({ target, query }: IssueFieldPageProps) {
  const { t } = useT('search')
  const { issues, apply } = useIssueTargetWriter(target)
  // A missing project becomes null, so that undefined and null count as the same value and the "no
  // project" row can be compared with it.
  const current = sharedValue(issues, ({ project_id }) => project_id ?? null)
  const projects = useProjectOptions(current, 'project', (project_id) => apply({ project_id }))
  const none: PaletteOption = {
    value: 'project:none',
    label: t(($) => $.pages.no_project),
    icon: <CircleSlash size={16} />,
    isMarked: false,
    isCurrent: current === null,
    // Null removes the project. Leaving the field out would not express a change.
    onPick: () => apply({ project_id: null }),
  }
  return <OptionList heading={t(($) => $.pages.project)} query={query} options={[none, ...projects]} />
}

/** Sets the parent of several selected issues. A single issue uses a dialog instead. */
export function IssueParentPage({ target, query }: IssueFieldPageProps) {
  const { t } = useT('search')
  const { t: issueText } = useT('issues')
  const { issues, apply } = useIssueTargetWriter(target)
  const remove: PaletteOption = {
    value: 'parent:none',
    label: issueText(($) => $.actions.remove_parent_issue),
    icon: <Unlink size={16} />,
    isMarked: false,
    // The update comes from the module of the mutation, which keeps the form of a parent removal
    // in one place.
    onPick: () => apply(REMOVE_PARENT),
  }
  // Removal is offered only before the user types, and only if some issue has a parent. Its list
  // gets an empty query, because the typed text may still contain spaces. The selected issues are
  // excluded from the search, so that none of them can be picked as its own parent.
  return (
    <>
      {query.trim() === '' && issues.some(({ parent_issue_id }) => parent_issue_id) && (
        <OptionList heading={t(($) => $.pages.parent)} query="" options={[remove]} />
      )}
      <FoundIssues
        query={query}
        excludeIds={new Set(targetIssues(target).map(({ id }) => id))}
        onPick={({ id }) => apply({ parent_issue_id: id })}
      />
    </>
  )
}
