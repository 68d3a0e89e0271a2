/*
 * Renders a pill button that shows the chosen workflow and opens a menu of the available ones. The
 * component keeps no choice of its own: a click hands the id to the parent, and the pill changes
 * when the parent passes the new value back. The menu and the pill draw on the same list of
 * options, so the name on the pill is the name of the row marked as current.
 */
import { defaultWorkflow, useIssueWorkflows } from '@quorvel/core/issue-workflows/workflow-list.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuGroup,
  DropdownMenuItem,
  DropdownMenuLabel,
  DropdownMenuTrigger,
} from '@quorvel/ui/components/dropdown-menu.tsx'
import { PillButton } from '@quorvel/ui/components/pill-button.tsx'
import { TooltipHint } from '@quorvel/ui/components/tooltip-hint.tsx'
import { Workflow } from 'lucide-react'

interface WorkflowPillProps {
  /** The id of the workflow. Null means the workspace's default one. */
  value: string | null
  onChange: (workflowId: string | null) => void
}

/** Selects the workflow of a new project. */
export function WorkflowPill({ value, onChange }: WorkflowPillProps) {
  const { t } = useT('issues')
  const { workflows } = useIssueWorkflows(useWorkspaceId())
  const ofWorkspace = defaultWorkflow(workflows)
  // The default workflow is listed first, under null instead of its own id, and is filtered out of
  // the rest so that it doesn't appear twice. With a default A and the others B and C, the ids are
  // null, B, C. If there is no default, the first option remains with a translated name and
  // without a count of statuses.
  const options = [
    {
      id: null,
      name: ofWorkspace?.name || t(($) => $.workflows.default_name),
      columns: ofWorkspace?.steps.length,
    },
    ...workflows
      .filter((workflow) => !workflow.is_default)
      .map(({ id, name, steps }) => ({ id, name, columns: steps.length })),
  ]
  // An id that isn't among the options, which includes the own id of a workflow flagged as
  // default, falls back to the first option. That option is always present, so the assertion
  // holds.
  const chosen = options.find(({ id }) => id === value) ?? options[0]!
  return (
    <DropdownMenu>
      <TooltipHint label={t(($) => $.workflows.project.label)}>
        <DropdownMenuTrigger render={<PillButton />}>
          <Workflow size={14} className="flex-none" />
          <span className="max-w-40 truncate">{chosen.name}</span>
        </DropdownMenuTrigger>
      </TooltipHint>
      <DropdownMenuContent className="w-64">
        <DropdownMenuGroup>
          <DropdownMenuLabel>{t(($) => $.workflows.project.picker_title)}</DropdownMenuLabel>
          {options.map(({ id, name, columns }) => (
            <DropdownMenuItem key={id ?? ''} current={id === chosen.id} onClick={() => onChange(id)}>
              <span className="min-w-0 flex-1 truncate">{name}</span>
              {columns !== undefined && (
                <span className="flex-none text-caption text-faint-foreground tabular-nums">
                  {t(($) => $.workflows.settings.statuses, { count: columns })}
                </span>
              )}
            </DropdownMenuItem>
          ))}
        </DropdownMenuGroup>
        <p className="px-2 pt-1 pb-1.5 text-caption text-muted-foreground">
          {t(($) => $.workflows.project.picker_more)}
        </p>
      </DropdownMenuContent>
    </DropdownMenu>
  )
}
