import { useActorName } from '@quorvel/core/actors/use-actor-name.ts'
import { agentListOptions } from '@quorvel/core/agents/agent-list.ts'
import { isAdminRole, isAgentRuntimeBound } from '@quorvel/core/agents/permissions.ts'
import { hasStatus } from '@quorvel/core/api/api-error.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import {
  squadDetailOptions,
  squadMemberStatusOptions,
  useRemoveSquadMember,
  useSetSquadMember,
  useUpdateSquad,
} from '@quorvel/core/squads/squad-queries.ts'
import { canManageSquad } from '@quorvel/core/squads/squad-rows.ts'
import type { Squad, SquadMember } from '@quorvel/core/types/agent.ts'
import { memberListOptions, useCurrentMember } from '@quorvel/core/workspace/members.ts'
import { DropdownMenuItem, DropdownMenuSeparator } from '@quorvel/ui/components/dropdown-menu.tsx'
import { Notice } from '@quorvel/ui/components/notice.tsx'
import { useQuery } from '@tanstack/react-query'
import { Archive, Pencil } from 'lucide-react'
import { useState } from 'react'
import { ActorMark } from '../../actors/actor-mark.tsx'
import { AvatarUploadControl } from '../../actors/avatar-upload/avatar-upload-control.tsx'
import { MoreActionsMenu } from '../../layout/object-page/more-actions-menu.tsx'
import { ObjectIdentity } from '../../layout/object-page/object-identity.tsx'
import { ObjectPage, ObjectPageColumn } from '../../layout/object-page/object-page.tsx'
import { UnloadedObjectPage } from '../../layout/object-page/unloaded-object-page.tsx'
import { RenameDialog } from '../../modals/rename-dialog.tsx'
import { useFailureToast } from '../../platform/use-failure-toast.ts'
import { ArchiveSquadDialog } from '../list/archive-squad-dialog.tsx'
import { AddMemberDialog } from './add-member-dialog.tsx'
import { SquadBriefsSection } from './squad-briefs-section.tsx'
import { SquadDescriptionEditor } from './squad-description-editor.tsx'
import { SquadHandoffSection } from './squad-handoff-section.tsx'
import { SquadInstructionsSection } from './squad-instructions-section.tsx'
import { SquadMembersSection } from './squad-members-section.tsx'
import { SquadProperties } from './squad-properties.tsx'
import { SquadRecentWorkSection } from './squad-recent-work-section.tsx'

const LAYOUT_ID = 'quorvel_squad_detail_layout'
const AVATAR_SIZE = 48
const none: never[] = []

export function SquadDetailPage({ squadId }: { squadId: string }) {
  const { t } = useT('squads')
  const paths = useWorkspacePaths()
  const { data: squad, error, isPending, refetch } = useQuery(squadDetailOptions(useWorkspaceId(), squadId))
  const page = { type: 'squad', segments: [{ href: paths.squads(), label: t(($) => $.page.title) }] }
  if (squad && !hasStatus(error, 404)) return <LoadedPage key={squadId} squad={squad} page={page} />
  return (
    <UnloadedObjectPage
      {...page}
      layoutId={LAYOUT_ID}
      listHref={paths.squads()}
      isPending={isPending}
      isMissing={hasStatus(error, 404)}
      error={error}
      onRetry={() => void refetch()}
      texts={{
        notFound: t(($) => $.detail.not_found),
        notFoundDescription: t(($) => $.detail.not_found_description),
        backToList: t(($) => $.scope.all),
        loadFailed: t(($) => $.detail.load_failed),
        retry: t(($) => $.page.try_again),
      }}
    />
  )
}

/** Returns the functions that change the squad. They show errors in a toast and reject, so that text fields keep the user's edit. */
function useSquadWrites(squadId: string) {
  const { t } = useT('squads')
  const showFailure = useFailureToast()
  const { mutateAsync: update, isPending, variables } = useUpdateSquad(squadId)
  const { mutateAsync: setMember } = useSetSquadMember(squadId)
  const { mutateAsync: remove } = useRemoveSquadMember(squadId)
  const reported = async (write: Promise<unknown>) => {
    try {
      await write
    } catch (error) {
      showFailure(
        error,
        t(($) => $.detail.save_failed),
      )
      throw error
    }
  }
  /** For selects and switches. They need no rejected promise, because they always show the saved value. */
  const quietly = (write: Promise<unknown>) => void reported(write).catch(() => {})
  const isWriting = (field: keyof Squad) => isPending && Object.hasOwn(variables, field)
  return {
    rename: (name: string) =>
      reported(update({ name })).then(
        () => true,
        () => false,
      ),
    saveAvatar: (avatar_url: string) => reported(update({ avatar_url })),
    clearAvatar: () => quietly(update({ avatar_url: '' })),
    saveDescription: (description: string) => reported(update({ description })),
    saveInstructions: (instructions: string) => reported(update({ instructions })),
    setHandoffMode: (handoff_mode: Squad['handoff_mode']) => quietly(update({ handoff_mode })),
    setLeader: (leader_id: string) => quietly(update({ leader_id })),
    isSettingHandoff: isWriting('handoff_mode'),
    isSettingLeader: isWriting('leader_id'),
    addMember: (member: SquadMember) => setMember(member),
    setRole: (member: SquadMember, role: string) => reported(setMember({ ...member, role })),
    removeMember: ({ member_id }: SquadMember) => quietly(remove(member_id)),
  }
}

interface LoadedPageProps {
  squad: Squad
  page: { type: string; segments: { href: string; label: string }[] }
}

function LoadedPage({ squad, page }: LoadedPageProps) {
  const { t } = useT('squads')
  const ws = useWorkspaceId()
  const { getActorName } = useActorName()
  const { data: agents = none } = useQuery(agentListOptions(ws))
  const { data: people = none } = useQuery(memberListOptions(ws))
  const { data: statuses = none } = useQuery(squadMemberStatusOptions(ws, squad.id))
  const { userId, role } = useCurrentMember(ws)
  const canManage = canManageSquad(squad, { userId, isAdmin: isAdminRole(role) })
  const writes = useSquadWrites(squad.id)
  const [isAdding, setAdding] = useState(false)
  const members = squad.members ?? none
  const isInSquad = (type: SquadMember['member_type'], id: string) =>
    members.some((member) => member.member_type === type && member.member_id === id)
  const isArchived = ({ member_type, member_id }: SquadMember) =>
    member_type === 'agent' && agents.some(({ id, archived_at }) => id === member_id && archived_at)
  const leading = { isArchived, isSettingLeader: writes.isSettingLeader, onSetLeader: writes.setLeader }
  return (
    <ObjectPage
      {...page}
      layoutId={LAYOUT_ID}
      leaf={squad.name}
      actions={canManage && !squad.archived_at && <SquadMoreMenu squad={squad} onRename={writes.rename} />}
      panel={<SquadProperties squad={squad} members={members} canManage={canManage} {...leading} />}
    >
      <ObjectPageColumn>
        <div className="flex flex-col gap-4">
          <ObjectIdentity
            media={
              canManage ? (
                <AvatarUploadControl
                  variant="squad"
                  size={AVATAR_SIZE}
                  value={squad.avatar_url}
                  name={squad.name}
                  onUploaded={writes.saveAvatar}
                  onClear={writes.clearAvatar}
                />
              ) : (
                <span className="inline-flex size-12 [--avatar-slot-size:3rem]">
                  <ActorMark
                    actorType="squad"
                    actorId={squad.id}
                    name={squad.name}
                    avatarUrl={squad.avatar_url ?? null}
                  />
                </span>
              )
            }
            title={squad.name}
            description={squad.description}
            descriptionField={
              canManage && (
                <SquadDescriptionEditor
                  squadId={squad.id}
                  value={squad.description ?? ''}
                  onSave={writes.saveDescription}
                />
              )
            }
          />
          {squad.archived_at && <Notice icon={<Archive />}>{t(($) => $.detail.archived_banner)}</Notice>}
        </div>
        <SquadMembersSection
          members={members}
          leaderId={squad.leader_id}
          statuses={statuses}
          canManage={canManage}
          {...leading}
          onAdd={() => setAdding(true)}
          onRemove={writes.removeMember}
          onRoleChange={writes.setRole}
        />
        <SquadHandoffSection
          squad={squad}
          leaderName={getActorName('agent', squad.leader_id)}
          canManage={canManage}
          isPending={writes.isSettingHandoff}
          onChange={writes.setHandoffMode}
        />
        {canManage && <SquadBriefsSection squadId={squad.id} />}
        <SquadInstructionsSection squad={squad} canManage={canManage} onSave={writes.saveInstructions} />
        <SquadRecentWorkSection squadId={squad.id} />
      </ObjectPageColumn>
      {isAdding && (
        <AddMemberDialog
          availableMembers={people.filter(({ user_id }) => !isInSquad('member', user_id))}
          availableAgents={agents.filter(
            (agent) => !agent.archived_at && isAgentRuntimeBound(agent) && !isInSquad('agent', agent.id),
          )}
          onClose={() => setAdding(false)}
          onSubmit={writes.addMember}
        />
      )}
    </ObjectPage>
  )
}

interface SquadMoreMenuProps {
  squad: Squad
  /** Resolves with whether the squad was renamed. Errors have already been shown. */
  onRename: (name: string) => Promise<boolean>
}

function SquadMoreMenu({ squad, onRename }: SquadMoreMenuProps) {
  const { t } = useT('squads')
  const { t: ofModals } = useT('modals')
  const [renaming, setRenaming] = useState<'open' | 'closing'>()
  const [isArchiveOpen, setArchiveOpen] = useState(false)
  const [title, submit] = [t(($) => $.rename.title), t(($) => $.rename.submit)]
  return (
    <>
      <MoreActionsMenu>
        <DropdownMenuItem onClick={() => setRenaming('open')}>
          <Pencil />
          {t(($) => $.rename.action)}
        </DropdownMenuItem>
        <DropdownMenuSeparator />
        <DropdownMenuItem variant="destructive" onClick={() => setArchiveOpen(true)}>
          <Archive />
          {t(($) => $.page.archive_action)}
        </DropdownMenuItem>
      </MoreActionsMenu>
      {renaming && (
        <RenameDialog
          open={renaming === 'open'}
          onClose={() => setRenaming('closing')}
          onOpenChangeComplete={(isOpen) => !isOpen && setRenaming(undefined)}
          seed={squad.name}
          title={title}
          label={title}
          placeholder={ofModals(($) => $.create_squad.name_placeholder)}
          submit={submit}
          saving={submit}
          required={t(($) => $.rename.required)}
          disabled={false}
          onRename={onRename}
        />
      )}
      {isArchiveOpen && <ArchiveSquadDialog open squad={squad} onOpenChange={setArchiveOpen} />}
    </>
  )
}
