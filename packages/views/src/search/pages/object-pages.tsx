/*
 * Holds the palette pages that change a project's status, assign an issue to an agent and link a
 * chat to a project. The first two write through mutations wrapped in `useReportedChange`, which
 * gets the text for a failure. The chat page leaves the change to a function that it is given.
 */
import { useUpdateIssue } from '@quorvel/core/issues/mutations/update-issue.ts'
import { issueDetailOptions } from '@quorvel/core/issues/refs/issue-detail.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { useUpdateProject } from '@quorvel/core/projects/project-mutations.ts'
import { PROJECT_STATUS_ORDER } from '@quorvel/core/projects/project-vocabulary.ts'
import type { Agent } from '@quorvel/core/types/agent.ts'
import type { ChatSession } from '@quorvel/core/types/chat.ts'
import type { Project, ProjectStatus } from '@quorvel/core/types/project.ts'
import { useQueryClient } from '@tanstack/react-query'
import { CircleSlash, SquarePen } from 'lucide-react'
import { toast } from 'sonner'
import { runConfirmIntent } from '../../issues/actions/run-confirm-intent.ts'
import { useRunRules } from '../../issues/actions/use-run-rules.ts'
import { useModalStore } from '../../modals/modal-store.ts'
import { useReportedChange } from '../../platform/use-reported-change.ts'
import { PROJECT_STATUS_CONFIG, useProjectStatusLabels } from '../../projects/components/project-status-config.ts'
import { FoundIssues } from './found-issues.tsx'
import { OptionList, type PaletteOption } from './option-list.tsx'
import { useProjectOptions } from './project-options.tsx'

export function ProjectStatusPage({ project, query }: { project: Project; query: string }) {
  const { t } = useT('search')
  const report = useReportedChange()
  const labels = useProjectStatusLabels()
  const { mutateAsync: update } = useUpdateProject()
  // Shows no toast on success, because the result of `report` is not used.
  const pick = async (status: ProjectStatus) => {
    await report(
      () => update({ id: project.id, status }),
      t(($) => $.toast.update_failed),
    )
  }
  // A status without a translated label falls back to its key. Underscores in the keyword become
  // spaces, so `in_progress` can be matched as "in progress".
  return (
    <OptionList
      heading={t(($) => $.pages.project_status)}
      query={query}
      options={PROJECT_STATUS_ORDER.map((status) => ({
        value: `project-status:${status}`,
        label: labels[status] ?? status,
        keywords: [status.replaceAll('_', ' ')],
        icon: (
          <span className="flex size-4 flex-none items-center justify-center">
            <span className={`size-2.5 rounded-full ${PROJECT_STATUS_CONFIG[status].dotColor}`} />
          </span>
        ),
        isCurrent: status === project.status,
        onPick: () => void pick(status),
      }))}
    />
  )
}

/** Assigns an existing or a new issue to an agent. */
export function AgentAssignIssuePage({ agent, query }: { agent: Agent; query: string }) {
  const { t } = useT('search')
  const { t: issueText } = useT('issues')
  const report = useReportedChange()
  const cache = useQueryClient()
  const ws = useWorkspaceId()
  const rules = useRunRules()
  const { mutateAsync: update } = useUpdateIssue()

  // Runs after the palette has closed, so the outcome has to be shown by a toast or a dialog.
  const assign = async (id: string) => {
    const assignment = { assignee_type: 'agent', assignee_id: agent.id } as const
    await report(
      async () => {
        // The rules are checked against the detailed issue, not the search result. Cached details
        // are reused, otherwise they are fetched. A failed fetch is reported like a failed update,
        // because it happens inside `report`.
        const issue = await cache.ensureQueryData(issueDetailOptions(ws, id))
        const intent = runConfirmIntent(issue, assignment, rules)
        // The dialog takes over from here. Returning early avoids writing before the user has
        // confirmed and avoids a success toast for a change that has not happened.
        if (intent) {
          useModalStore.getState().open('issue-run-confirm', { ...intent })
          return
        }
        await update({ id, ...assignment })
        // Reached only if the update succeeded, because a rejection leaves the function at the
        // `await`.
        toast.success(t(($) => $.toast.assigned, { identifier: issue.identifier, name: agent.name }))
      },
      issueText(($) => $.detail.update_failed),
    )
  }
  const newIssue: PaletteOption = {
    value: 'agent-new-issue',
    label: t(($) => $.agent.new_issue, { name: agent.name }),
    icon: <SquarePen size={16} />,
    isMarked: false,
    // Opens the creation dialog with this agent preset, so no assignment is needed afterwards.
    onPick: () => useModalStore.getState().open('quick-create-issue', { agent_id: agent.id }),
  }
  return (
    <>
      <OptionList heading={t(($) => $.groups.new)} query={query} options={[newIssue]} />
      <FoundIssues query={query} onPick={({ id }) => void assign(id)} />
    </>
  )
}

interface ChatProjectPageProps {
  session: ChatSession
  /**
   * Without an argument, the chat is unlinked from its project.
   */
  changeProject: (projectId?: string) => void
  query: string
}

export function ChatProjectPage({ session, changeProject, query }: ChatProjectPageProps) {
  const { t } = useT('search')
  // `changeProject` serves directly as the pick callback and receives the ID of the project.
  const projects = useProjectOptions(session.project_id, 'chat-project', changeProject)
  const none: PaletteOption = {
    value: 'chat-project:none',
    label: t(($) => $.pages.no_project),
    icon: <CircleSlash size={16} />,
    isMarked: false,
    onPick: () => changeProject(),
  }
  // The row for removing the project appears only if the chat has one.
  return (
    <OptionList
      heading={t(($) => $.pages.project)}
      query={query}
      options={session.project_id ? [none, ...projects] : projects}
    />
  )
}
