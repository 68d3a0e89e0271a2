/*
 * Shows one autopilot with its prompt, triggers, deliveries and runs, or a substitute page while
 * it is loading, missing or failed. One query supplies the autopilot, its triggers and its
 * collaborators, which the outer component hands down to the loaded page. The run history has a
 * query of its own, so its loading or failure stays within its section. Whether the edit dialog is
 * open is kept in the outer component, because it helps to decide which of the two pages is shown.
 */
import { useActorName } from '@quorvel/core/actors/use-actor-name.ts'
import { hasStatus } from '@quorvel/core/api/api-error.ts'
import type { Autopilot } from '@quorvel/core/api/endpoints/autopilots.ts'
import {
  autopilotDetailOptions,
  autopilotRunsOptions,
  canManageAutopilotAccess,
  canWriteAutopilot,
  type AutopilotDetail,
} from '@quorvel/core/autopilots/autopilot-queries.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { Notice } from '@quorvel/ui/components/notice.tsx'
import { useQuery } from '@tanstack/react-query'
import { Archive, Clock, FileText, Play, Plus, Server } from 'lucide-react'
import { useMemo, useState } from 'react'
import { ObjectIconMark, ObjectIdentity } from '../../layout/object-page/object-identity.tsx'
import { ObjectPage, ObjectPageColumn } from '../../layout/object-page/object-page.tsx'
import { ObjectPanelSection } from '../../layout/object-page/object-panel.tsx'
import {
  ObjectSection,
  ObjectSectionAction,
  ObjectSectionCard,
  ObjectSectionEmpty,
} from '../../layout/object-page/object-section.tsx'
import { UnloadedObjectPage } from '../../layout/object-page/unloaded-object-page.tsx'
import { AppLink } from '../../navigation/app-link.tsx'
import { ReadonlyContent } from '../../rich-content/readonly-content.tsx'
import { useRegisterCommandBarContext } from '../../search/command-bar-context.ts'
import { AutopilotDialog } from '../dialog/autopilot-dialog.tsx'
import { SkeletonRows, WebhookDeliveriesSection } from '../webhooks/deliveries-section.tsx'
import { AddTriggerDialog } from './add-trigger-dialog.tsx'
import { AutopilotHeaderActions } from './autopilot-header-actions.tsx'
import { AutopilotProperties } from './autopilot-properties.tsx'
import { RunHistoryList } from './run-history.tsx'
import { SectionFailure } from './section-failure.tsx'
import { subscriberIdsOf } from './subscribers-property.tsx'
import { TriggerRow } from './trigger-row.tsx'
import { useAutopilotSummary } from './use-autopilot-summary.ts'

/**
 * The loaded page and its substitute use the same id, so both refer to one layout when the first
 * replaces the second.
 */
const LAYOUT_ID = 'quorvel_autopilot_layout'

/**
 * Chooses between `LoadedPage` and the substitute from two things: whether there is data, and
 * whether the latest error is a 404. It also registers the autopilot for the command bar,
 * whichever page is shown.
 */
export function AutopilotDetailPage({ autopilotId }: { autopilotId: string }) {
  const { t } = useT('autopilots')
  const { t: ofLayout } = useT('layout')
  const paths = useWorkspacePaths()
  const query = useQuery(autopilotDetailOptions(useWorkspaceId(), autopilotId))
  const { data, error } = query
  const autopilot = data?.autopilot
  // If somebody deletes the autopilot while it is being edited, its page stays until the dialog is closed, so that the
  // typed text can still be copied.
  const [isEditing, setEditing] = useState(false)
  // `useMemo` keeps the same object until the autopilot changes, where an inline object would be
  // new at each render. Until the autopilot has loaded, the context is null.
  useRegisterCommandBarContext(useMemo(() => (autopilot ? { kind: 'autopilot', autopilot } : null), [autopilot]))
  // Spread into both pages, so the type and the link back to the list stay the same when one
  // replaces the other.
  const page = {
    type: 'autopilot',
    segments: [{ href: paths.autopilots(), label: ofLayout(($) => $.panels.autopilots.list) }],
  }
  // React Query keeps earlier data when a refetch fails, so data and error can both be set. A 503
  // then leaves the loaded page in place, while a 404 replaces it unless the dialog is open. Once
  // the dialog closes, the same 404 leads to the missing page.
  if (data && (!hasStatus(error, 404) || isEditing))
    return <LoadedPage detail={data} page={page} isEditing={isEditing} setEditing={setEditing} />
  return (
    <UnloadedObjectPage
      {...page}
      layoutId={LAYOUT_ID}
      listHref={paths.autopilots()}
      isPending={query.isPending}
      isMissing={hasStatus(error, 404)}
      error={error}
      onRetry={() => void query.refetch()}
      texts={{
        notFound: t(($) => $.detail.not_found),
        notFoundDescription: t(($) => $.detail.not_found_description),
        backToList: t(($) => $.detail.back_to_list),
        loadFailed: t(($) => $.detail.load_failed),
        retry: t(($) => $.page.retry),
      }}
    />
  )
}

interface LoadedPageProps {
  detail: AutopilotDetail
  page: { type: string; segments: { href: string; label: string }[] }
  /**
   * Owned by the parent, which keeps this page mounted after a 404 for as long as it is true.
   */
  isEditing: boolean
  setEditing: (isEditing: boolean) => void
}

/**
 * Lays out the loaded autopilot and hands its parts to the sections. The dialogs are mounted only
 * while they are open, so the next opening starts from the current data and not from earlier
 * input.
 */
function LoadedPage({ detail, page, isEditing, setEditing }: LoadedPageProps) {
  const { t } = useT('autopilots')
  const { t: ofLayout } = useT('layout')
  const { autopilot, triggers, collaborators } = detail
  const summary = useAutopilotSummary(autopilot, triggers)
  // Held here and not in the parent, as it has no say in which page is shown.
  const [isAdding, setAdding] = useState(false)
  const { id, title, description } = autopilot
  // Worked out once and passed on to the header, the properties, the trigger rows and the run
  // history, so that they agree on what may be changed.
  const canWrite = canWriteAutopilot(autopilot)
  const { takesWork } = useActorName()
  // Only a definite `false` counts against the assignee; any other answer leaves the decision to
  // the status. An archived squad makes this false even while the status is still "active", and
  // its triggers then promise no next run.
  const isActive = takesWork(autopilot.assignee_type, autopilot.assignee_id) !== false && autopilot.status === 'active'
  return (
    <ObjectPage
      {...page}
      layoutId={LAYOUT_ID}
      leaf={title}
      actions={<AutopilotHeaderActions autopilot={autopilot} canWrite={canWrite} onEdit={() => setEditing(true)} />}
      panel={
        <ObjectPanelSection title={ofLayout(($) => $.object_page.properties)}>
          <AutopilotProperties autopilot={autopilot} canWrite={canWrite} />
        </ObjectPanelSection>
      }
    >
      <ObjectPageColumn>
        <PauseNotice autopilot={autopilot} />
        <ObjectIdentity media={<ObjectIconMark icon={summary.icon} />} title={title} description={summary.text} />
        <ObjectSection title={t(($) => $.detail.field_prompt)}>
          {description ? (
            <ObjectSectionCard className="px-4 py-3">
              <ReadonlyContent content={description} />
            </ObjectSectionCard>
          ) : (
            <ObjectSectionEmpty icon={FileText} description={t(($) => $.detail.no_prompt)} />
          )}
        </ObjectSection>
        <ObjectSection
          title={t(($) => $.detail.section_triggers)}
          count={triggers.length}
          action={
            canWrite && (
              <ObjectSectionAction icon={Plus} onClick={() => setAdding(true)}>
                {t(($) => $.detail.add_trigger)}
              </ObjectSectionAction>
            )
          }
        >
          {triggers.length === 0 ? (
            <ObjectSectionEmpty icon={Clock} description={t(($) => $.detail.no_triggers)} />
          ) : (
            <ObjectSectionCard>
              {triggers.map((trigger) => (
                <TriggerRow
                  key={trigger.id}
                  trigger={trigger}
                  autopilotId={id}
                  canWrite={canWrite}
                  autopilotActive={isActive}
                />
              ))}
            </ObjectSectionCard>
          )}
        </ObjectSection>
        <WebhookDeliveriesSection
          autopilotId={id}
          hasWebhookTrigger={triggers.some(({ kind }) => kind === 'webhook')}
        />
        <RunHistorySection autopilot={autopilot} canStop={canWrite} />
      </ObjectPageColumn>
      {isAdding && <AddTriggerDialog open onOpenChange={setAdding} autopilotId={id} />}
      {isEditing && (
        <AutopilotDialog
          mode="edit"
          open
          onOpenChange={setEditing}
          autopilotId={id}
          initial={{ ...autopilot, description: description ?? '', subscriber_user_ids: subscriberIdsOf(autopilot) }}
          triggers={triggers}
          collaborators={collaborators}
          canManageAccess={canManageAutopilotAccess(autopilot)}
        />
      )}
    </ObjectPage>
  )
}

/** Explains why the autopilot starts nothing, and how to fix that. */
function PauseNotice({ autopilot }: { autopilot: Autopilot }) {
  const { t } = useT('autopilots')
  const paths = useWorkspacePaths()
  const { getActorName, takesWork } = useActorName()
  const { pause_reason, assignee_type, assignee_id, project_id } = autopilot
  // Renders the button as an `AppLink`, so it looks like a button but navigates like the app's
  // other links.
  const linkTo = (href: string, text: string) => (
    <Button variant="ghost" size="sm" render={<AppLink href={href} />}>
      {text}
    </Button>
  )
  // Checked first, so this reason is shown even if the assignee takes no work either. The link
  // opens the settings of an agent; for a squad `action` is false and the notice has text alone.
  if (pause_reason === 'agent_runtime_required')
    return (
      <Notice
        tone="warning"
        icon={<Server />}
        action={
          assignee_type === 'agent' &&
          linkTo(
            `${paths.agentDetail(assignee_id)}?view=general`,
            t(($) => $.detail.bind_runtime),
          )
        }
      >
        {t(($) => $.detail.paused_runtime_required)}
      </Notice>
    )
  // Covers all other reasons and having none at all. What matters here is whether the assignee can
  // take work, not the reason itself.
  if (pause_reason !== 'project_archived') {
    // As in `LoadedPage`, an answer other than `false` is not taken as a sign that the assignee is
    // gone, so no notice appears.
    if (takesWork(assignee_type, assignee_id) !== false) return null
    const name = getActorName(assignee_type, assignee_id)
    return <Notice icon={<Archive />}>{t(($) => $.detail.assignee_gone, { name })}</Notice>
  }
  // Just `project_archived` gets this far. The link needs the project's id, so without one the
  // notice stands without an action.
  return (
    <Notice
      icon={<Archive />}
      action={
        project_id &&
        linkTo(
          paths.projectDetail(project_id),
          t(($) => $.detail.open_project),
        )
      }
    >
      {t(($) => $.detail.paused_project_archived)}
    </Notice>
  )
}

/**
 * Shows one of four states for the runs: failure, loading, empty or the list. The order of the
 * checks matters, because `runs` is undefined both while loading and after a failed first load,
 * and the error has to be tested first or the skeleton would stay.
 */
function RunHistorySection({ autopilot, canStop }: { autopilot: Autopilot; canStop: boolean }) {
  const { t } = useT('autopilots')
  const { getActorName } = useActorName()
  const query = useQuery(autopilotRunsOptions(useWorkspaceId(), autopilot.id))
  // Stays defined when a later refetch fails, so the rows already loaded remain instead of giving
  // way to the failure text. While it is undefined, the section's count is undefined as well.
  const { data: runs } = query
  // The assignee can be a squad as well as an agent, so its name is looked up by type and id
  // together.
  const { assignee_type, assignee_id } = autopilot
  return (
    <ObjectSection title={t(($) => $.detail.section_run_history)} count={runs?.length}>
      {runs === undefined && query.isError ? (
        <SectionFailure text={t(($) => $.detail.runs_load_failed)} onRetry={() => void query.refetch()} />
      ) : runs === undefined ? (
        <SkeletonRows />
      ) : runs.length === 0 ? (
        <ObjectSectionEmpty icon={Play} description={t(($) => $.detail.no_runs)} />
      ) : (
        <RunHistoryList
          runs={runs}
          agentId={assignee_id}
          agentName={getActorName(assignee_type, assignee_id)}
          canStop={canStop}
        />
      )}
    </ObjectSection>
  )
}
