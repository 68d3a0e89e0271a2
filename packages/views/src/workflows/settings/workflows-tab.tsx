import { useIssueStatuses } from '@quorvel/core/issue-statuses/use-issue-statuses.ts'
import { issueWorkflowListOptions, useIssueWorkflows } from '@quorvel/core/issue-workflows/workflow-list.ts'
import { WORKFLOW_TEMPLATES } from '@quorvel/core/issue-workflows/workflow-draft.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { projectListOptions } from '@quorvel/core/projects/project-list.ts'
import { useCurrentMember } from '@quorvel/core/workspace/members.ts'
import { isAdminRole } from '@quorvel/core/agents/permissions.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuGroup,
  DropdownMenuItem,
  DropdownMenuLabel,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from '@quorvel/ui/components/dropdown-menu.tsx'
import { Spinner } from '@quorvel/ui/components/spinner.tsx'
import { useQuery } from '@tanstack/react-query'
import { ChevronDown, LayoutTemplate, Plus } from 'lucide-react'
import { useMemo } from 'react'
import { useNavigation } from '../../navigation/navigation-context.tsx'
import { SettingsLoadFailure } from '../../settings/blocks/settings-load-failure.tsx'
import { SettingsTab } from '../../settings/blocks/settings-tab.tsx'
import { IssueStatusesTab } from '../../statuses/issue-statuses-tab.tsx'
import { Breadcrumb } from '../editor/breadcrumb.tsx'
import { WorkflowEditorPage } from '../editor/workflow-editor-page.tsx'
import { workflowUsers } from '../workflow-choice-items.tsx'
import { DeletedWorkflow } from './deleted-workflow.tsx'
import { DefaultWorkflowRow, WorkflowRow } from './workflow-row.tsx'

/** URL parameter with the id of the open workflow, or `NEW_WORKFLOW`. */
const WORKFLOW_PARAM = 'workflow'
const NEW_WORKFLOW = 'new'
const DUPLICATE_PARAM = 'duplicate'
const TEMPLATE_PARAM = 'template'

/** Settings tab for the workflows and statuses of a workspace. An open workflow replaces the list. */
export function WorkflowsTab() {
  const { searchParams, pathname, push, replace } = useNavigation()
  const opened = searchParams.get(WORKFLOW_PARAM)
  const addressOf = (values: Partial<Record<string, string>>) => {
    const params = new URLSearchParams(searchParams)
    for (const name of [WORKFLOW_PARAM, DUPLICATE_PARAM, TEMPLATE_PARAM]) {
      const value = values[name]
      if (value) params.set(name, value)
      else params.delete(name)
    }
    return `${pathname}?${params.toString()}`
  }
  const editorOf = (id: string) => addressOf({ [WORKFLOW_PARAM]: id })
  const openNew = (values: Partial<Record<string, string>>) =>
    push(addressOf({ ...values, [WORKFLOW_PARAM]: NEW_WORKFLOW }))
  if (!opened)
    return (
      <WorkflowList hrefOf={editorOf} onNew={(template) => openNew(template ? { [TEMPLATE_PARAM]: template } : {})} />
    )
  const duplicateOf = opened === NEW_WORKFLOW ? searchParams.get(DUPLICATE_PARAM) : null
  const template =
    opened === NEW_WORKFLOW && !duplicateOf
      ? WORKFLOW_TEMPLATES.find(({ id }) => id === searchParams.get(TEMPLATE_PARAM))?.id
      : undefined
  return (
    <OpenWorkflow
      key={[opened, duplicateOf, template].join(' ')}
      id={opened === NEW_WORKFLOW ? undefined : opened}
      duplicateOf={duplicateOf}
      template={template}
      onBack={() => push(addressOf({}))}
      onOpen={(target) =>
        'id' in target ? replace(editorOf(target.id)) : openNew({ [DUPLICATE_PARAM]: target.duplicateOf })
      }
    />
  )
}

interface OpenWorkflowProps {
  id: string | undefined
  duplicateOf: string | null
  template: string | undefined
  onBack: () => void
  onOpen: (target: { id: string } | { duplicateOf: string }) => void
}

/** Renders the editor once the workflows have loaded, because its draft is initialised only once. */
function OpenWorkflow({ id, duplicateOf, template, onBack, onOpen }: OpenWorkflowProps) {
  const { t } = useT('issues')
  const ws = useWorkspaceId()
  const { userId, role } = useCurrentMember(ws)
  const { data: workflows, isError, refetch } = useQuery(issueWorkflowListOptions(ws))
  const { isPending: isLoadingStatuses } = useIssueStatuses(ws)
  const find = (wanted: string | null | undefined) => workflows?.find((one) => one.id === wanted)
  const workflow = find(id)
  const isAdmin = isAdminRole(role)
  const state = (content: React.ReactNode) => (
    <SettingsTab title={t(($) => $.workflows.settings.title)} breadcrumb={<Breadcrumb onBack={onBack} />}>
      <div className="mt-6">{content}</div>
    </SettingsTab>
  )
  if (!workflows || isLoadingStatuses)
    return state(
      isError && !workflows ? (
        <SettingsLoadFailure text={t(($) => $.workflows.settings.load_failed)} onRetry={() => void refetch()} />
      ) : (
        <Spinner />
      ),
    )
  if (id && !workflow) return state(<DeletedWorkflow id={id} />)
  return (
    <WorkflowEditorPage
      workflow={workflow}
      seed={find(duplicateOf)}
      template={template}
      canEdit={id ? isAdmin || (userId !== null && workflow?.owner_id === userId) : role !== null}
      canDuplicate={role !== null}
      canCreateStatus={isAdmin}
      onBack={onBack}
      onOpen={onOpen}
    />
  )
}

interface WorkflowListProps {
  hrefOf: (id: string) => string
  onNew: (template?: string) => void
}

function WorkflowList({ hrefOf, onNew }: WorkflowListProps) {
  const { t } = useT('issues')
  const ws = useWorkspaceId()
  const { role } = useCurrentMember(ws)
  const { workflows, isLoaded } = useIssueWorkflows(ws)
  const { isError, refetch } = useQuery(issueWorkflowListOptions(ws))
  const { data } = useQuery(projectListOptions(ws))
  const projects = data?.projects ?? []
  const withoutOwn = projects.filter((project) => !project.workflow_id)
  const standard = workflows.find((workflow) => workflow.is_default)
  const others = workflows.filter((workflow) => !workflow.is_default)
  const usage = useMemo(() => {
    const counts = new Map<string, number>()
    for (const { is_default, steps } of workflows)
      if (!is_default) for (const { status_key: key } of steps) counts.set(key, (counts.get(key) ?? 0) + 1)
    return (key: string) => counts.get(key) ?? 0
  }, [workflows])
  return (
    <SettingsTab title={t(($) => $.workflows.settings.title)} actions={role !== null && <NewMenu onNew={onNew} />}>
      <div className="mt-4 overflow-hidden rounded-card border border-surface-border bg-surface divided">
        {standard ? (
          <WorkflowRow workflow={standard} projects={withoutOwn} href={hrefOf(standard.id)} />
        ) : (
          <DefaultWorkflowRow projects={withoutOwn} />
        )}
        {others.map((workflow) => (
          <WorkflowRow
            key={workflow.id}
            workflow={workflow}
            projects={workflowUsers(workflow, projects)}
            href={hrefOf(workflow.id)}
          />
        ))}
      </div>
      {isError && !isLoaded && (
        <SettingsLoadFailure text={t(($) => $.workflows.settings.load_failed)} onRetry={() => void refetch()} />
      )}
      <IssueStatusesTab embedded={{ title: t(($) => $.workflows.settings.statuses_title) }} workflowUsage={usage} />
    </SettingsTab>
  )
}

function NewMenu({ onNew }: Pick<WorkflowListProps, 'onNew'>) {
  const { t } = useT('issues')
  return (
    <DropdownMenu>
      <DropdownMenuTrigger render={<Button variant="outline" size="sm" />}>
        <Plus />
        {t(($) => $.workflows.settings.new)}
        <ChevronDown />
      </DropdownMenuTrigger>
      <DropdownMenuContent align="end" className="w-64">
        <DropdownMenuItem onClick={() => onNew()}>
          <Plus />
          {t(($) => $.workflows.settings.new_blank)}
        </DropdownMenuItem>
        <DropdownMenuSeparator />
        <DropdownMenuGroup>
          <DropdownMenuLabel>{t(($) => $.workflows.settings.from_template)}</DropdownMenuLabel>
          {WORKFLOW_TEMPLATES.map(({ id }) => (
            <DropdownMenuItem key={id} className="items-start" onClick={() => onNew(id)}>
              <LayoutTemplate className="mt-0.5" />
              <span className="flex min-w-0 flex-col">
                {t(($) => $.workflows.templates[id].name)}
                <span className="text-caption text-muted-foreground">
                  {t(($) => $.workflows.templates[id].summary)}
                </span>
              </span>
            </DropdownMenuItem>
          ))}
        </DropdownMenuGroup>
      </DropdownMenuContent>
    </DropdownMenu>
  )
}
