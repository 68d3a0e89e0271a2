/*
 * Lists an issue's relations in up to three groups and lets the user remove those made by hand.
 * Blockers and blocked issues come from the issue itself, while duplicates come from a query;
 * `issueRelations` merges both into the lists and counts shown here. Two mutations do the
 * removing, one for each direction, and share one pending state and one error line. New relations
 * start from the menu in the header.
 */
import { issueDuplicatesOptions } from '@quorvel/core/issues/relations/issue-duplicates.ts'
import { issueRelations } from '@quorvel/core/issues/relations/issue-relations.ts'
import { useUpdateIssueBlockers, useUpdateIssueBlocking } from '@quorvel/core/issues/relations/blocker-writes.ts'
import { isIssueWaiting } from '@quorvel/core/issues/filters/relation-predicates.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import type { Issue, IssueBlockerRef } from '@quorvel/core/types/issue.ts'
import { DeferredTooltip } from '@quorvel/ui/components/deferred-tooltip.tsx'
import { Button } from '@quorvel/ui/components/button.tsx'
import { DropdownMenu, DropdownMenuContent, DropdownMenuTrigger } from '@quorvel/ui/components/dropdown-menu.tsx'
import { useQuery } from '@tanstack/react-query'
import { Plus } from 'lucide-react'
import { useState } from 'react'
import { useFailureText } from '@quorvel/core/api/use-failure-text.ts'
import { WorkspaceStatusIcon } from '../glyphs/workspace-status-icon.tsx'
import { IssueSidebarCollapsible } from '../sidebar/issue-sidebar-frame.tsx'
import { IssueSidebarSectionHeader } from '../sidebar/issue-sidebar-section-header.tsx'
import { IssueRelationTypeItems } from './issue-relation-type-items.tsx'
import { BlockedByIcon, BlockingIcon, DuplicateIcon } from './relation-icons.tsx'
import { RelationGroup, RelationRow } from './relation-rows.tsx'

/** Sidebar section with an issue's relations: the issues that block it, that it blocks, and its duplicates. */
export function IssueRelationsSection({ issue }: { issue: Issue }) {
  const { t } = useT('issues')
  const failureText = useFailureText()
  const ws = useWorkspaceId()
  const [open, setOpen] = useState(true)
  // Until this has loaded, `data?.duplicates` is undefined and the section shows only what the
  // issue itself holds.
  const { data } = useQuery(issueDuplicatesOptions(ws, issue.id))
  const blockers = useUpdateIssueBlockers(ws, issue.id)
  // Removing a relation in this direction changes the other issue, not this one. If id-1 blocks
  // id-5, the server is asked to update id-5 with `remove_blocked_by: ['id-1']`.
  const blocked = useUpdateIssueBlocking(ws, issue.id)
  const relations = issueRelations(issue, data?.duplicates)
  const { blockedBy, blocking, duplicates, restricted, finished, total } = relations
  // Without `blocked_by` the section is hidden, even if the query has found duplicates. An issue
  // whose only blocker is finished counts as empty too, so finished blockers alone do not keep the
  // section open. All hooks must stay above this return.
  if (!issue.blocked_by || relations.empty) return null

  // Either mutation disables the remove buttons in both groups, so only one removal runs at a
  // time.
  const pending = blockers.isPending || blocked.isPending
  // Null unless a removal has failed, which is why the alert below tests for null. If both
  // mutations hold an error, the one for the blockers is shown. A new attempt clears the earlier
  // error of its own mutation.
  const error = blockers.error ?? blocked.error
  // Builds the rows for both directions; the caller supplies the mutation that fits. Only `manual`
  // relations get a remove button, and those from a `stage` get a tag. So with QRV-4 from a stage
  // and QRV-5 added by hand, only QRV-5 can be removed here.
  const rowOf = (other: IssueBlockerRef, remove: () => void) => (
    <RelationRow
      key={other.id}
      issue={other}
      icon={<WorkspaceStatusIcon status={other.status} className="size-3.5" />}
      tag={other.via === 'stage' && <StageTag />}
      onRemove={other.via === 'manual' ? remove : undefined}
      removeLabel={t(($) => $.waiting.remove, { identifier: other.identifier })}
      pending={pending}
    />
  )
  // The count in the header includes blockers that the reader may not see, but not finished ones.
  // One open blocker, one restricted blocker and one blocked issue give 3, although only two of
  // them have rows.
  return (
    <section>
      <IssueSidebarSectionHeader
        title={t(($) => $.relations.title)}
        open={open}
        onOpenChange={setOpen}
        count={blockedBy.length + restricted + blocking.length + duplicates.length}
        actions={<AddRelation issue={issue} />}
      />
      <IssueSidebarCollapsible open={open}>
        <div className="px-5">
          {blockedBy.length + restricted > 0 && (
            <>
              <RelationGroup
                icon={<BlockedByIcon />}
                label={t(($) => $.relations.blocked_by)}
                aside={finished > 0 && t(($) => $.waiting.marker_ended, { finished, total })}
              />
              {blockedBy.map((other) => rowOf(other, () => blockers.mutate({ remove_blocked_by: [other.id] })))}
              {restricted > 0 && <Note>{t(($) => $.waiting.restricted, { count: restricted })}</Note>}
              {isIssueWaiting(issue) && (
                <Note>{issue.status === 'backlog' ? t(($) => $.waiting.hint_backlog) : t(($) => $.waiting.hint)}</Note>
              )}
            </>
          )}
          {blocking.length > 0 && (
            <>
              <RelationGroup icon={<BlockingIcon />} label={t(($) => $.relations.blocking)} />
              {blocking.map((other) => rowOf(other, () => blocked.mutate({ dependentId: other.id, remove: true })))}
            </>
          )}
          {duplicates.length > 0 && (
            <>
              <RelationGroup icon={<DuplicateIcon />} label={t(($) => $.duplicates.section_title)} />
              {duplicates.map((other) => (
                <RelationRow
                  key={other.id}
                  issue={other}
                  icon={<WorkspaceStatusIcon status={other.status} className="size-3.5" />}
                />
              ))}
            </>
          )}
          {error !== null && (
            <p role="alert" className="py-1 text-caption text-destructive">
              {failureText(error)}
            </p>
          )}
        </div>
      </IssueSidebarCollapsible>
    </section>
  )
}

const Note = ({ children }: { children: string }) => (
  <p className="py-1 text-caption text-muted-foreground">{children}</p>
)

/**
 * Marks a relation that has no remove button; the tooltip holds the explanation.
 */
function StageTag() {
  const { t } = useT('issues')
  return (
    <DeferredTooltip
      content={t(($) => $.relations.stage_tag_hint)}
      trigger={
        <span className="flex-none rounded-xs bg-muted px-1.5 text-micro text-muted-foreground">
          {t(($) => $.relations.stage_tag)}
        </span>
      }
    />
  )
}

/**
 * The button contains just an icon, so one label serves as both its tooltip and its accessible
 * name. It is part of the section header, so it is absent whenever the section is hidden.
 */
function AddRelation({ issue }: { issue: Issue }) {
  const { t } = useT('issues')
  const label = t(($) => $.relations.add)
  return (
    <DropdownMenu>
      <DeferredTooltip
        content={label}
        trigger={
          <DropdownMenuTrigger aria-label={label} render={<Button variant="ghost" size="icon-xs" />}>
            <Plus size={14} />
          </DropdownMenuTrigger>
        }
      />
      <DropdownMenuContent align="end" className="w-64">
        <IssueRelationTypeItems issue={issue} />
      </DropdownMenuContent>
    </DropdownMenu>
  )
}
