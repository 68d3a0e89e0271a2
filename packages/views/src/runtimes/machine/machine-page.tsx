/*
 * Resolves the id in the URL to a machine and shows that machine with its tool, its properties and
 * its runtimes. MachinePage loads the machines and chooses between the Qoder page, a loading,
 * failure or missing state, and MachineView. MachineView works out what the user may do and hands
 * the machine on to its sections. MachineRuntimes adds the custom runtimes that haven't registered
 * yet before it renders the list. A load failure is passed all the way down, because the page of
 * this computer stays up in spite of it.
 */
import { isAdminRole } from '@quorvel/core/agents/permissions.ts'
import { useFailureText } from '@quorvel/core/api/use-failure-text.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { decodeRouteParam } from '@quorvel/core/paths/tab-url.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { findMachine, isQoderLocator, isQoderMachine } from '@quorvel/core/runtimes/machine-locator.ts'
import { pendingProfileEntry, pendingRuntimesForProfiles } from '@quorvel/core/runtimes/pending-runtimes.ts'
import { sharedCustomName, type RuntimeMachine } from '@quorvel/core/runtimes/runtime-machines.ts'
import { runtimeProfileListOptions } from '@quorvel/core/runtimes/runtime-profiles.ts'
import type { Member } from '@quorvel/core/types/workspace.ts'
import { memberListOptions, useCurrentMember } from '@quorvel/core/workspace/members.ts'
import { DropdownMenuItem } from '@quorvel/ui/components/dropdown-menu.tsx'
import { useQuery } from '@tanstack/react-query'
import { Pencil, Plus, Server } from 'lucide-react'
import { useMemo, useState } from 'react'
import { CollectionTag } from '../../layout/collection-list/collection-cells.tsx'
import { MoreActionsMenu } from '../../layout/object-page/more-actions-menu.tsx'
import { ObjectIconMark, ObjectIdentity } from '../../layout/object-page/object-identity.tsx'
import { ObjectPage, ObjectPageColumn } from '../../layout/object-page/object-page.tsx'
import {
  ObjectSection,
  ObjectSectionAction,
  ObjectSectionCard,
  ObjectSectionEmpty,
} from '../../layout/object-page/object-section.tsx'
import { useHealthLabel } from '../components/runtime-health.tsx'
import { SectionFailure } from '../components/section-failure.tsx'
import { machineIcon, MachineIcon } from '../components/machine-icon.tsx'
import { useRuntimeMachines } from '../components/use-runtime-machines.ts'
import { RuntimeList } from '../list/runtime-list.tsx'
import type { LocalMachineProps } from '../local-machine.ts'
import { RuntimeProfilesDialog } from '../profiles/runtime-profiles-dialog.tsx'
import { QoderDetailPage } from '../qoder/qoder-detail-page.tsx'
import { MachineCliSection, machineHasCliInfo, machineUpdateRuntime } from './machine-cli-section.tsx'
import { MachineProperties } from './machine-properties.tsx'
import { MachineFailure, MachineLoading, MachineNotFound, useRuntimesSegment } from './page-states.tsx'
import { RenameMachineDialog } from './rename-machine-dialog.tsx'

/**
 * The loading state and the loaded page are given the same id, so they share one layout.
 */
export const LAYOUT_ID = 'quorvel_machine_detail_layout'

export interface RuntimeDetailPageProps extends LocalMachineProps {
  /** The id from the URL: of a machine or, in older links, of one of its runtimes. */
  runtimeId: string
}

/**
 * A constant rather than an inline default, so the properties panel gets the same array on each
 * render until the members have loaded.
 */
const nobody: Member[] = []

/** The page of a machine, with its runtimes. */
export function MachinePage({ runtimeId, ...local }: RuntimeDetailPageProps) {
  // The id comes from the URL in encoded form, so it has to be decoded before it is compared with
  // the ids of machines.
  const locator = decodeRouteParam(runtimeId)
  const { now, runtimes, machines, isPending, failure, retry } = useRuntimeMachines(local)
  const machine = findMachine(machines, locator)
  // Comes before the loading check, so an id recognised as Qoder's can lead to its own page
  // without waiting for the machines.
  if (isQoderLocator(locator, runtimes) || (machine && isQoderMachine(machine))) return <QoderDetailPage />
  if (isPending) return <MachineLoading layoutId={LAYOUT_ID} />
  // After a failure only this computer's machine is still shown, which keeps its daemon controls
  // within reach while the runtimes section reports the error. The key resets the view's state,
  // such as an open rename dialog, when the user moves to another machine.
  if (machine && (!failure || machine.isCurrent))
    return <MachineView key={machine.id} machine={machine} now={now} local={local} failure={failure} onRetry={retry} />
  // A failed load doesn't prove that the machine is missing, so the failure takes precedence over
  // "not found".
  return failure ? <MachineFailure error={failure} onRetry={retry} /> : <MachineNotFound />
}

interface MachineViewProps {
  machine: RuntimeMachine
  now: number
  local: LocalMachineProps
  /** The error if the runtimes couldn't be loaded. */
  failure: Error | null
  onRetry: () => void
}

/** Returns the runtime to send a rename request for, if the user may rename the machine. */
function useRenameTarget({ runtimes }: RuntimeMachine) {
  const { userId, role } = useCurrentMember(useWorkspaceId())
  // The request goes through a single runtime: any will do for an admin, so the first is taken,
  // while others need one of their own. The test of userId keeps a runtime without an owner from
  // matching a missing user.
  const runtime = isAdminRole(role) ? runtimes[0] : runtimes.find(({ owner_id }) => userId && owner_id === userId)
  // Undefined if there is no such runtime, which hides both the menu and the dialog. The name
  // starts out empty if sharedCustomName finds none.
  return runtime && { runtimeId: runtime.id, currentName: sharedCustomName(runtimes) ?? '' }
}

function MachineView({ machine, now, local, failure, onRetry }: MachineViewProps) {
  const { t } = useT('runtimes')
  const ws = useWorkspaceId()
  const segment = useRuntimesSegment()
  const labelOf = useHealthLabel()
  const { userId, role } = useCurrentMember(ws)
  const { data: members = nobody } = useQuery(memberListOptions(ws))
  const isAdmin = isAdminRole(role)
  const renameTarget = useRenameTarget(machine)
  const [isRenaming, setRenaming] = useState(false)
  const { title, isCurrent, subtitle, cliVersion, health } = machine
  // The controls act on the local daemon, so they must not appear on the page of another machine.
  const controls = isCurrent ? local.localMachineActions : undefined
  // Must use the same user and admin right as MachineCliSection below. If the two differed, the
  // page could draw an empty card around a section that renders nothing.
  const hasCliInfo = machineHasCliInfo(machine, machineUpdateRuntime(machine, userId, isAdmin))
  // The daemon section also appears for its controls alone, without a card, if nothing is known
  // about the tool.
  return (
    <ObjectPage
      type="runtime"
      layoutId={LAYOUT_ID}
      segments={[segment]}
      leaf={
        <span className="flex min-w-0 items-center gap-1.5">
          <MachineIcon machine={machine} />
          <span className="truncate">{title}</span>
        </span>
      }
      actions={
        renameTarget && (
          <MoreActionsMenu>
            <DropdownMenuItem onClick={() => setRenaming(true)}>
              <Pencil />
              {t(($) => $.machine.rename)}
            </DropdownMenuItem>
          </MoreActionsMenu>
        )
      }
      panel={<MachineProperties machine={machine} members={members} />}
    >
      <ObjectPageColumn className="max-w-230">
        <ObjectIdentity
          media={<ObjectIconMark icon={machineIcon(machine)} />}
          title={title}
          trailing={isCurrent && <CollectionTag>{t(($) => $.machine.this_machine)}</CollectionTag>}
          description={[subtitle, cliVersion && `CLI ${cliVersion}`, labelOf(health)].filter(Boolean).join(' · ')}
        />
        {(hasCliInfo || controls) && (
          <ObjectSection title={t(($) => $.machine.daemon_title)} action={controls}>
            {hasCliInfo && (
              <ObjectSectionCard>
                <MachineCliSection machine={machine} currentUserId={userId} canManagePublicRuntimes={isAdmin} />
              </ObjectSectionCard>
            )}
          </ObjectSection>
        )}
        <MachineRuntimes
          machine={machine}
          now={now}
          canAdd={isAdmin && machine.mode === 'local'}
          bootstrapping={local.bootstrapping}
          failure={failure}
          onRetry={onRetry}
        />
      </ObjectPageColumn>
      {renameTarget && <RenameMachineDialog open={isRenaming} onOpenChange={setRenaming} wsId={ws} {...renameTarget} />}
    </ObjectPage>
  )
}

interface MachineRuntimesProps extends Omit<MachineViewProps, 'local'> {
  /**
   * True for admins on a local machine. The button needs the daemon's id as well, since the new
   * profile's dialog is opened for that daemon.
   */
  canAdd: boolean
  bootstrapping: boolean | undefined
}

/**
 * Lists the machine's runtimes and lets admins add a custom one. The links it gives the list lead
 * to a runtime's settings under this machine, not to the default detail path.
 */
function MachineRuntimes({ machine, now, canAdd, bootstrapping, failure, onRetry }: MachineRuntimesProps) {
  const { t } = useT('runtimes')
  const ws = useWorkspaceId()
  const paths = useWorkspacePaths()
  const failureText = useFailureText()
  const { data: profiles } = useQuery(runtimeProfileListOptions(ws))
  // The dialog also checks canAdd and daemonId, so it disappears if either is lost while it is
  // open.
  const [isCreating, setCreating] = useState(false)
  const { id, title, daemonId, mode } = machine
  // Custom runtimes that are still unregistered are added on local machines only; other machines
  // list just what has registered. While the profiles load, they count as an empty list, so
  // registered runtimes appear at once and pending ones follow.
  const runtimes = useMemo(
    () =>
      mode === 'local'
        ? pendingRuntimesForProfiles((profiles ?? []).map(pendingProfileEntry), machine.runtimes, {
            localDaemonId: daemonId,
            localMachineName: title,
            fallbackMachineName: title,
          })
        : machine.runtimes,
    [profiles, machine.runtimes, mode, daemonId, title],
  )
  // The failure is tested before the length, or a failed load would look like a machine without
  // runtimes. The count is withheld for the same reason. An empty list explains itself differently
  // while the daemon is starting, as runtimes may still turn up.
  return (
    <ObjectSection
      title={t(($) => $.machine.metrics.runtimes)}
      count={failure ? null : runtimes.length}
      action={
        canAdd &&
        daemonId && (
          <ObjectSectionAction icon={Plus} onClick={() => setCreating(true)}>
            {t(($) => $.profiles.add_custom)}
          </ObjectSectionAction>
        )
      }
    >
      {failure ? (
        <SectionFailure
          text={failureText(
            failure,
            t(($) => $.page.load_failed),
          )}
          onRetry={onRetry}
        />
      ) : runtimes.length > 0 ? (
        <RuntimeList
          runtimes={runtimes}
          now={now}
          machineTitle={title}
          runtimeHref={(runtimeId) => paths.runtimeSettings(id, runtimeId)}
        />
      ) : (
        <ObjectSectionEmpty
          icon={Server}
          title={bootstrapping ? t(($) => $.page.bootstrapping.title) : t(($) => $.machine.no_runtimes_title)}
          description={bootstrapping ? t(($) => $.page.bootstrapping.hint) : t(($) => $.machine.no_runtimes_hint)}
        />
      )}
      {isCreating && canAdd && daemonId && (
        <RuntimeProfilesDialog
          wsId={ws}
          intent="create"
          daemonId={daemonId}
          machineName={title}
          onClose={() => setCreating(false)}
        />
      )}
    </ObjectSection>
  )
}
