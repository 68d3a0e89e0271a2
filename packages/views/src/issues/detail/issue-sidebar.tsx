/*
 * Builds the content of an issue's sidebar as a map from section id to element and hands it to the
 * sections component, together with the list of ids available to this user. Guests get a fixed
 * list, and for others feature settings can remove sections. Part of the map stays false until the
 * first paint, which keeps those sections from mounting and loading early. Picking an empty
 * section in the add row reveals it through state kept here.
 */
import { PLUGINS_V1_FLAG, useFeatureEnabled } from '@quorvel/core/config/feature-flags.ts'
import { childIssuesOptions } from '@quorvel/core/issues/queries/sub-issues.ts'
import { issueBehavesAsAny } from '@quorvel/core/issues/status-category.ts'
import { useIsPainted } from '@quorvel/core/lib/use-is-painted.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { useGitHubSettings } from '@quorvel/core/source-control/use-github-settings.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import { useIsGuest } from '@quorvel/core/workspace/members.ts'
import { useQuery } from '@tanstack/react-query'
import { useState, type ReactNode } from 'react'
import { WakeupsSection } from '../../issue-wakeups/sidebar/wakeups-section.tsx'
import { PluginPanelSection } from '../../plugins/issues/plugin-panel-section.tsx'
import { ExecutionLogSection } from '../../runs/log/execution-log-section.tsx'
import { IssueDeliverables } from '../deliverables/issue-deliverables-provider.tsx'
import { IssueEnvironmentsSection } from '../environments/issue-environments-section.tsx'
import { QuickActionsSection } from '../quick-actions/quick-actions-section.tsx'
import { IssueRelationsSection } from '../relations/issue-relations-section.tsx'
import { IssueSidebarAddRow } from '../sidebar/issue-sidebar-add-row.tsx'
import { IssueSidebarFooter } from '../sidebar/issue-sidebar-footer.tsx'
import { IssueSidebarSections } from '../sidebar/issue-sidebar-sections.tsx'
import { IssuePropertiesSection } from '../sidebar/properties/issue-properties-section.tsx'
import { IssueAppsSection } from '../sidebar/sections/issue-apps-section.tsx'
import { MetadataSection } from '../sidebar/sections/metadata/metadata-section.tsx'
import { ParentIssueSection } from '../sidebar/sections/parent-issue-section.tsx'
import { PullRequestsSection } from '../sidebar/sections/pull-requests/pull-requests-section.tsx'
import {
  type AddableSection,
  GUEST_SIDEBAR_SECTIONS,
  ISSUE_SIDEBAR_SECTIONS,
  type IssueSidebarSection,
} from '../sidebar/sidebar-sections.ts'
import { useIssueSidebarAddables } from '../sidebar/use-issue-sidebar-addables.ts'
import type { UpdateIssueFields } from './use-update-issue-fields.ts'

interface IssueSidebarProps {
  issue: Issue
  update: UpdateIssueFields
}

export function IssueSidebar({ issue, update }: IssueSidebarProps) {
  const isGuest = useIsGuest(useWorkspaceId())
  const available = useAvailableSections(isGuest)
  // Sections further down load after the first paint.
  const showsRest = useIsPainted()
  // Turned off for guests and before the first paint. Pull requests are passed as available only
  // if the section list still contains them, so the add row can't offer a section that the
  // settings have removed.
  const addables = useIssueSidebarAddables({
    issue,
    enabled: !isGuest && showsRest,
    pullRequestsAvailable: available.includes('pull_requests'),
  })
  /** The empty section that was just chosen in the add row. */
  const [revealed, setRevealed] = useState<AddableSection>()
  // Holds one id at a time. After 'environments' is picked, that section gets reveal as true,
  // wakeups and pull_requests get false, and the add row drops the item. When the section calls
  // onRevealEnd, the id is cleared, and the row shows the item again if it is still among the
  // addables.
  const revealOf = (id: AddableSection) => ({ reveal: revealed === id, onRevealEnd: () => setRevealed(undefined) })
  // Kept here and not tied to the issue id, so a collapsed section stays collapsed when this
  // mounted sidebar receives another issue.
  const [showsPullRequests, setShowsPullRequests] = useState(true)
  // The Record type demands an entry for each section id, so a new id doesn't compile until it is
  // added here. Entries that evaluate to false or null render nothing, as for an issue without a
  // parent. Wakeups get a default agent only if the assignee is an agent: a member as assignee
  // gives undefined, and so does an agent type with a null id. The key on environments remounts
  // that section for another issue, which drops its local state.
  const sections: Record<IssueSidebarSection, ReactNode> = {
    properties: <IssuePropertiesSection issue={issue} update={update} />,
    parent: issue.parent_issue_id && <ParentIssueSection issue={issue} parentId={issue.parent_issue_id} />,
    relations: <IssueRelationsSection issue={issue} />,
    quick_actions: <QuickActionsSection issueId={issue.id} />,
    wakeups: (
      <WakeupsSection
        issueId={issue.id}
        closed={issueBehavesAsAny(issue, ['done', 'closed'])}
        defaultAgentId={issue.assignee_type === 'agent' ? (issue.assignee_id ?? undefined) : undefined}
        {...revealOf('wakeups')}
      />
    ),
    plugins: showsRest && <PluginPanelSection issueId={issue.id} />,
    pull_requests: showsRest && (
      <PullRequestsSection
        issueId={issue.id}
        identifier={issue.identifier}
        open={showsPullRequests}
        onOpenChange={setShowsPullRequests}
        {...revealOf('pull_requests')}
      />
    ),
    environments: showsRest && (
      <IssueEnvironmentsSection
        key={issue.id}
        issueId={issue.id}
        assigneeType={issue.assignee_type}
        assigneeId={issue.assignee_id}
        {...revealOf('environments')}
      />
    ),
    deliverables: showsRest && <IssueDeliverables />,
    apps: showsRest && <IssueAppsSection issueId={issue.id} />,
    execution_log: <IssueRuns issue={issue} />,
    metadata: showsRest && <MetadataSection metadata={issue.metadata ?? {}} />,
  }
  return (
    <IssueSidebarSections
      sections={sections}
      available={available}
      addRow={
        <IssueSidebarAddRow items={addables.filter((id) => id !== revealed)} issue={issue} onPick={setRevealed} />
      }
      footer={!isGuest && <IssueSidebarFooter issue={issue} />}
    />
  )
}

/**
 * A component of its own, so that the sub-issue query renders just this section again when it
 * changes. Until the query has data, the list defaults to empty and hasChildren is false. The key
 * starts the log afresh for another issue.
 */
function IssueRuns({ issue: { id, identifier, title } }: Pick<IssueSidebarProps, 'issue'>) {
  const { data: children = [] } = useQuery(childIssuesOptions(useWorkspaceId(), id))
  return (
    <ExecutionLogSection
      key={id}
      issueId={id}
      identifier={identifier}
      issueTitle={title}
      hasChildren={children.length > 0}
    />
  )
}

/**
 * Both settings hooks run before the early return for guests, because React needs the same hooks
 * in the same order on each render. The guest list isn't filtered by these settings.
 */
function useAvailableSections(isGuest: boolean): readonly IssueSidebarSection[] {
  const hasPlugins = useFeatureEnabled(PLUGINS_V1_FLAG, false)
  const { prSidebar } = useGitHubSettings()
  if (isGuest) return GUEST_SIDEBAR_SECTIONS
  // Ids that aren't listed here read as undefined and are kept. With plugins disabled and
  // prSidebar on, the map is { plugins: true, pull_requests: false }, so just the plugins section
  // drops out.
  const isOff = { plugins: !hasPlugins, pull_requests: !prSidebar } as Partial<Record<IssueSidebarSection, boolean>>
  return ISSUE_SIDEBAR_SECTIONS.filter((id) => !isOff[id])
}
