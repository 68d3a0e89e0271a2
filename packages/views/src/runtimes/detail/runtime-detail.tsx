/*
 * Builds the page of one runtime: its identity and health, the agents it serves, rate limits,
 * Codex threads, usage and a panel of properties. `useRuntimeRights` decides first what the
 * current user may do, and its flags then switch sections, editing and the delete action on or
 * off. Members, agents and profiles come from separate queries, so the page renders before they
 * arrive and fills in later. Deletion goes through one of two dialogs, depending on whether the
 * runtime's profile was found, and both end in `leave`.
 */
import { agentListOptions } from '@quorvel/core/agents/agent-list.ts'
import { isAdminRole } from '@quorvel/core/agents/permissions.ts'
import { useWorkspacePresenceMap } from '@quorvel/core/agents/use-agent-presence.ts'
import { useNow } from '@quorvel/core/agents/use-now.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useTimeAgo } from '@quorvel/core/lib/use-time-ago.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { parseDeviceInfo } from '@quorvel/core/runtimes/device-info.ts'
import { isRuntimeUsableForUser } from '@quorvel/core/runtimes/runtime-access.ts'
import { deriveRuntimeHealth } from '@quorvel/core/runtimes/runtime-health.ts'
import { runtimeDisplayName, runtimeRowLabel } from '@quorvel/core/runtimes/runtime-labels.ts'
import { runtimeProfileListOptions } from '@quorvel/core/runtimes/runtime-profiles.ts'
import type { AgentRuntime } from '@quorvel/core/types/runtime.ts'
import { runtimeReportsRateLimits } from '@quorvel/core/usage/rate-limits.ts'
import { memberListOptions, useCurrentMember } from '@quorvel/core/workspace/members.ts'
import { DropdownMenuItem } from '@quorvel/ui/components/dropdown-menu.tsx'
import { TooltipHint } from '@quorvel/ui/components/tooltip-hint.tsx'
import { useQuery } from '@tanstack/react-query'
import { Lock, Trash2 } from 'lucide-react'
import { useState } from 'react'
import { toast } from 'sonner'
import { MoreActionsMenu } from '../../layout/object-page/more-actions-menu.tsx'
import { ObjectIdentity } from '../../layout/object-page/object-identity.tsx'
import { ObjectPage, ObjectPageColumn } from '../../layout/object-page/object-page.tsx'
import { ObjectSection } from '../../layout/object-page/object-section.tsx'
import { useNavigationActions } from '../../navigation/navigation-context.tsx'
import { DeleteRuntimeDialog } from '../access/delete-runtime-dialog.tsx'
import { ProviderLogo } from '../components/provider-logo.tsx'
import { ProviderMark } from '../components/provider-mark.tsx'
import { HealthBadge } from '../components/runtime-health.tsx'
import { useRuntimesSegment } from '../machine/page-states.tsx'
import { DeleteRuntimeProfileDialog } from '../profiles/delete-runtime-profile-dialog.tsx'
import { RateLimitSection } from '../rate-limits/rate-limit-section.tsx'
import { UsageSection } from '../usage/usage-section.tsx'
import { CodexSessions } from './codex-sessions.tsx'
import { RuntimeProperties } from './runtime-properties.tsx'
import { ServingAgentList } from './serving-agent-list.tsx'

/**
 * One id for all runtimes, not one for each.
 */
const RUNTIME_LAYOUT_ID = 'quorvel_runtime_detail_layout'

interface RuntimeDetailProps {
  runtime: AgentRuntime
  /** URL of the page of the runtime's machine. */
  machineHref?: string
  /**
   * Changes how the runtime is named: with a label, `runtimeRowLabel` builds the name in relation
   * to the machine. The machine appears in the breadcrumb only if `machineHref` is given too.
   */
  machineLabel?: string
  /** Where to navigate after the runtime is deleted. Defaults to the list of runtimes. */
  afterDeleteHref?: string
  /**
   * Runs after the dialog is closed and before the page is replaced.
   */
  onDeleted?: () => void
}

/** Returns what the current user may do with a runtime. */
function useRuntimeRights(runtime: AgentRuntime) {
  const ws = useWorkspaceId()
  const { userId, role } = useCurrentMember(ws)
  const { data: profiles } = useQuery(runtimeProfileListOptions(ws))
  // Undefined in two cases: the runtime has no profile, or the profile is not in the list, for
  // instance because the list is still loading. `canDelete` has to tell them apart.
  const profile = runtime.profile_id ? profiles?.find(({ id }) => id === runtime.profile_id) : undefined
  const isAdmin = isAdminRole(role)
  // The check for null matters when the runtime has no owner either: two null values would be
  // equal and make an unknown user the owner.
  const isOwner = userId !== null && runtime.owner_id === userId
  const canEdit = isAdmin || isOwner
  // A runtime with a profile can be deleted only by an admin, and only once the profile is loaded.
  // Its owner may edit it but not delete it. Waiting for the profile also keeps the page from
  // offering the plain runtime dialog for such a runtime. Without a profile, the right to edit is
  // enough.
  return {
    profile,
    isOwner,
    canEdit,
    canUse: isRuntimeUsableForUser(runtime, userId),
    canDelete: runtime.profile_id ? isAdmin && profile !== undefined : canEdit,
  }
}

/** The detail page of a runtime. */
export function RuntimeDetail({ runtime, machineHref, machineLabel, afterDeleteHref, onDeleted }: RuntimeDetailProps) {
  const { t } = useT('runtimes')
  const ws = useWorkspaceId()
  const paths = useWorkspacePaths()
  const { replace } = useNavigationActions()
  const timeAgo = useTimeAgo()
  const listSegment = useRuntimesSegment()
  const { data: members } = useQuery(memberListOptions(ws))
  const { data: agents } = useQuery(agentListOptions(ws))
  const { byAgent } = useWorkspacePresenceMap(ws)
  const { profile, isOwner, canEdit, canUse, canDelete } = useRuntimeRights(runtime)
  // Whether the confirmation dialog is open, not whether a deletion is in progress.
  const [isDeleting, setDeleting] = useState(false)
  const { id, provider } = runtime
  // Health depends on the current time as well as on the runtime, so `useNow` supplies the time
  // that it is judged against.
  const health = deriveRuntimeHealth(runtime, useNow())
  const name = machineLabel === undefined ? runtimeDisplayName(runtime) : runtimeRowLabel(runtime, machineLabel)
  // Archived agents are left out of both the list and its count. Until the agents are loaded, the
  // count is 0.
  const serving = (agents ?? []).filter(({ runtime_id, archived_at }) => runtime_id === id && !archived_at)
  const lastSeen = runtime.last_seen_at ? timeAgo(runtime.last_seen_at) : t(($) => $.detail.never_seen)
  // Either part may be blank. The blanks are filtered out before joining, so no separator is left
  // over when the device has no description.
  const summary = [parseDeviceInfo(runtime.device_info).description, t(($) => $.detail.last_seen, { when: lastSeen })]

  // Replaces the history entry instead of adding one, so that Back does not return to the page of
  // a deleted runtime.
  const leave = () => {
    setDeleting(false)
    onDeleted?.()
    replace(afterDeleteHref ?? paths.runtimes())
  }
  // Shared by both dialogs, of which only one is rendered at a time.
  const dialog = { open: isDeleting, onOpenChange: setDeleting, wsId: ws }
  // The flags differ on purpose between sections: visibility and Codex threads are for the owner,
  // so an admin who does not own the runtime gets neither, while rate limits and usage follow
  // `canUse`. `key={id}` gives the Codex and usage sections fresh state if the page stays mounted
  // for another runtime; without it, a selected thread would carry over.
  return (
    <ObjectPage
      type="runtime"
      layoutId={RUNTIME_LAYOUT_ID}
      segments={[listSegment, ...(machineHref && machineLabel ? [{ href: machineHref, label: machineLabel }] : [])]}
      leaf={
        <span className="flex min-w-0 items-center gap-1.5">
          <ProviderLogo provider={provider} className="size-4 flex-none" />
          <span className="truncate">{name}</span>
        </span>
      }
      actions={
        canDelete && (
          <MoreActionsMenu>
            <DropdownMenuItem variant="destructive" onClick={() => setDeleting(true)}>
              <Trash2 />
              {t(($) => $.detail.delete_button)}
            </DropdownMenuItem>
          </MoreActionsMenu>
        )
      }
      panel={
        <RuntimeProperties
          runtime={runtime}
          health={health}
          ownerMember={members?.find(({ user_id }) => runtime.owner_id && user_id === runtime.owner_id)}
          canEditVisibility={isOwner}
          canEditRuntime={canEdit}
        />
      }
    >
      <ObjectPageColumn>
        <ObjectIdentity
          media={<ProviderMark provider={provider} />}
          title={name}
          trailing={
            <>
              <HealthBadge health={health} />
              {!canEdit && (
                <TooltipHint label={t(($) => $.detail.read_only)}>
                  <Lock
                    role="img"
                    aria-label={t(($) => $.detail.read_only)}
                    size={14}
                    className="text-muted-foreground"
                  />
                </TooltipHint>
              )}
            </>
          }
          description={summary.filter(Boolean).join(' · ')}
        />
        <ObjectSection title={t(($) => $.page.columns.agents)} count={serving.length}>
          <ServingAgentList agents={serving} presenceMap={byAgent} agentHref={paths.agentDetail} />
        </ObjectSection>
        {canUse && runtimeReportsRateLimits(provider) && (
          <ObjectSection title={t(($) => $.rate_limits.title)}>
            <RateLimitSection runtime={runtime} />
          </ObjectSection>
        )}
        {isOwner && provider === 'codex' && runtime.runtime_mode === 'local' && (
          <CodexSessions key={id} wsId={ws} runtimeId={id} />
        )}
        {canUse && (
          <ObjectSection title={t(($) => $.detail.usage_title)}>
            <UsageSection key={id} runtime={runtime} />
          </ObjectSection>
        )}
      </ObjectPageColumn>
      {profile ? (
        <DeleteRuntimeProfileDialog {...dialog} profile={profile} onDeleted={leave} />
      ) : (
        <DeleteRuntimeDialog
          {...dialog}
          runtime={runtime}
          onDeleted={() => {
            leave()
            // Belongs to the plain runtime dialog. The profile dialog receives `leave` alone, so
            // this page shows no toast after a profile is deleted.
            toast.success(t(($) => $.detail.toast_deleted))
          }}
        />
      )}
    </ObjectPage>
  )
}
