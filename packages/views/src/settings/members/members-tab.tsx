import { isAdminRole } from '@quorvel/core/agents/permissions.ts'
import { useAuthStore } from '@quorvel/core/auth/auth-store.ts'
import { useFeatureEnabled, WORKSPACE_GUESTS_FLAG } from '@quorvel/core/config/feature-flags.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useShareableProjects } from '@quorvel/core/projects/use-shareable-projects.ts'
import type { Member, Workspace } from '@quorvel/core/types/workspace.ts'
import { useCurrentWorkspace } from '@quorvel/core/workspace/current-workspace.ts'
import { invitationListOptions, shareLinkListOptions } from '@quorvel/core/workspace/invitations.ts'
import { memberListOptions } from '@quorvel/core/workspace/members.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { SearchField } from '@quorvel/ui/components/search-field.tsx'
import { useQuery, useQueryClient } from '@tanstack/react-query'
import { Link, UserPlus } from 'lucide-react'
import { useEffect, useEffectEvent, useMemo, useState } from 'react'
import { useNavigation } from '../../navigation/navigation-context.tsx'
import { useLastWhileOpen } from '../../popups/last-while-open.tsx'
import { SettingsLoadFailure } from '../blocks/settings-load-failure.tsx'
import { SettingsTab } from '../blocks/settings-tab.tsx'
import { SettingsViewTabs } from '../blocks/settings-view-tabs.tsx'
import { resolveSettingsLocation, settingsHref } from '../navigation/settings-address.ts'
import { GuestProjectsDialog } from './guest-projects-dialog.tsx'
import { InvitationList } from './invitation-list.tsx'
import { InviteDialog } from './invite-dialog.tsx'
import { MemberList } from './member-list.tsx'
import { ResetPasswordDialog } from './reset-password-dialog.tsx'
import { ShareLinkDialog } from './share-link-dialog.tsx'
import { ShareLinkList } from './share-link-list.tsx'
import { useConfirmation } from './use-confirmation.tsx'
import { useMemberCommands } from './use-member-commands.ts'

/** Settings tab for the members, invitations and share links of a workspace. */
export default function MembersTab() {
  const workspace = useCurrentWorkspace()
  return workspace ? <WorkspaceMembers key={workspace.id} workspace={workspace} /> : null
}

type View = 'members' | 'seated' | 'guests' | 'invitations' | 'links'
const isGuest = ({ role }: Member) => role === 'guest'
const noMembers: Member[] = []
const noProjects: string[] = []

function WorkspaceMembers({ workspace }: { workspace: Workspace }) {
  const { t } = useT('settings')
  const ws = workspace.id
  const userId = useAuthStore((state) => state.user?.id)
  const areGuestsEnabled = useFeatureEnabled(WORKSPACE_GUESTS_FLAG, false)
  const memberList = useQuery(memberListOptions(ws))
  const members = memberList.data ?? noMembers
  const viewer = members.find(({ user_id }) => user_id === userId)
  const canManage = isAdminRole(viewer?.role ?? null)
  const invitations = useQuery(invitationListOptions(ws))
  const links = useQuery(shareLinkListOptions(ws, canManage))
  const projects = useShareableProjects(ws)
  const { ask, dialog } = useConfirmation()
  const people = useMemberCommands(workspace, ask)
  const client = useQueryClient()
  const isChoosingProjects = people.guestProjects !== undefined
  const guestProjects = useLastWhileOpen(isChoosingProjects, people.guestProjects)
  const projectsOf = (list: readonly Member[]) => list.find(({ id }) => id === guestProjects?.member.id)?.project_ids
  const savedProjects = projectsOf(members) ?? noProjects
  const [creating, setCreating] = useState<'invitation' | 'link'>()
  useInviteRequest(viewer, canManage, () => setCreating('invitation'))

  const guestCount = members.filter(isGuest).length
  const hasGuestViews = areGuestsEnabled || guestCount > 0
  const views = [
    {
      value: 'members',
      label: hasGuestViews ? t(($) => $.members.all_label) : t(($) => $.members.members_label),
      count: memberList.data?.length,
      isOffered: true,
    },
    {
      value: 'seated',
      label: t(($) => $.members.members_label),
      count: memberList.data && members.length - guestCount,
      isOffered: hasGuestViews,
    },
    {
      value: 'guests',
      label: t(($) => $.members.guests_label),
      count: memberList.data && guestCount,
      isOffered: hasGuestViews,
    },
    {
      value: 'invitations',
      label: t(($) => $.members.pending_label),
      count: invitations.data?.length,
      isOffered: true,
    },
    { value: 'links', label: t(($) => $.members.share_links_label), count: links.data?.length, isOffered: canManage },
  ] satisfies { value: View; label: string; count?: number; isOffered: boolean }[]
  const offered = views.filter(({ isOffered }) => isOffered)
  const [view, setView] = useView(offered.map(({ value }) => value))

  const content = () => {
    if (view === 'invitations')
      return <InvitationList workspace={workspace} list={invitations} canManage={canManage} ask={ask} />
    if (view === 'links') return <ShareLinkList ws={ws} list={links} />
    // Without this message, a list that couldn't be loaded would look like an empty team.
    if (!memberList.data && memberList.error)
      return <SettingsLoadFailure text={t(($) => $.members.load_failed)} onRetry={() => void memberList.refetch()} />
    if (view === 'guests' && memberList.data && guestCount === 0)
      return <p className="mt-5 text-muted-foreground">{t(($) => $.members.no_guests)}</p>
    return (
      <People
        key={view}
        members={view === 'members' ? members : members.filter((member) => isGuest(member) === (view === 'guests'))}
        {...{ viewer, areGuestsEnabled, projects }}
        ownerCount={members.filter(({ role }) => role === 'owner').length}
        busyId={people.busy?.id}
        commands={people.commands}
      />
    )
  }
  return (
    <SettingsTab
      title={t(($) => $.page.tabs.members)}
      scope="workspace"
      actions={
        canManage && (
          <>
            <Button variant="outline" size="sm" onClick={() => setCreating('link')}>
              <Link size={14} />
              {t(($) => $.members.create_link)}
            </Button>
            <Button size="sm" onClick={() => setCreating('invitation')}>
              <UserPlus size={14} />
              {t(($) => $.members.invite)}
            </Button>
          </>
        )
      }
    >
      <div className="mt-5">
        <SettingsViewTabs label={t(($) => $.members.views)} items={offered} value={view} onChange={setView} />
      </div>
      {content()}

      <GuestProjectsDialog
        open={isChoosingProjects}
        title={
          guestProjects?.mode === 'demote'
            ? t(($) => $.members.demote_title, { name: guestProjects.member.name })
            : t(($) => $.members.manage_projects_title, { name: guestProjects?.member.name ?? '' })
        }
        description={guestProjects?.mode === 'demote' ? t(($) => $.members.demote_description) : undefined}
        confirmLabel={
          guestProjects?.mode === 'demote' ? t(($) => $.members.demote_confirm) : t(($) => $.members.save_projects)
        }
        projects={projects}
        saved={savedProjects}
        readSaved={async () => projectsOf(await client.fetchQuery(memberListOptions(ws))) ?? savedProjects}
        onOpenChange={(open) => !open && people.setGuestProjects(undefined)}
        onConfirm={async (selected) => {
          if (guestProjects) await people.saveGuestProjects(guestProjects, selected)
        }}
      />
      <ResetPasswordDialog
        ws={ws}
        member={people.passwordOf}
        onBusyChange={people.setBusy}
        onClose={() => people.setPasswordOf(undefined)}
      />
      <InviteDialog
        open={creating === 'invitation'}
        onOpenChange={(open) => setCreating(open ? 'invitation' : undefined)}
        {...{ ws, areGuestsEnabled, projects }}
      />
      <ShareLinkDialog
        ws={ws}
        open={creating === 'link'}
        onOpenChange={(open) => setCreating(open ? 'link' : undefined)}
      />
      {dialog}
    </SettingsTab>
  )
}

/**
 * Returns the current view and a function to change it. The view is stored in the URL, so that links and the settings search can open it.
 */
function useView(offered: readonly View[]): [view: View, setView: (view: View) => void] {
  const { pathname, searchParams, replace } = useNavigation()
  const { section } = resolveSettingsLocation(searchParams)
  const view = offered.find((value) => value === section) ?? 'members'
  return [
    view,
    (next) =>
      replace(settingsHref(pathname, searchParams, 'members', { section: next === 'members' ? undefined : next })),
  ]
}

/** Opens the invite dialog if the page's address has the parameter "invite", and removes the parameter. */
function useInviteRequest(viewer: Member | undefined, canManage: boolean, onInvite: () => void): void {
  const { pathname, searchParams, replace } = useNavigation()
  const isAsked = viewer !== undefined && searchParams.has('invite')
  const answer = useEffectEvent(() => {
    const rest = new URLSearchParams(searchParams)
    rest.delete('invite')
    replace(`${pathname}?${rest}`)
    if (canManage) onInvite()
  })
  useEffect(() => {
    if (isAsked) answer()
  }, [isAsked])
}

interface PeopleProps extends Omit<Parameters<typeof MemberList>[0], 'projectTitles'> {
  projects: ReturnType<typeof useShareableProjects>
}

function People({ members, projects, ...list }: PeopleProps) {
  const { t } = useT('settings')
  const [search, setSearch] = useState('')
  const projectTitles = useMemo(() => new Map(projects.map(({ id, title }) => [id, title])), [projects])
  const query = search.trim().toLocaleLowerCase()
  const found = useMemo(
    () =>
      query === ''
        ? members
        : members.filter(({ name, email }) => [name, email].some((text) => text.toLocaleLowerCase().includes(query))),
    [members, query],
  )
  return (
    <>
      <SearchField
        label={t(($) => $.members.search_placeholder)}
        value={search}
        onValueChange={setSearch}
        className="mt-4"
      />
      {members.length > 0 && found.length === 0 ? (
        <p className="mt-4 text-muted-foreground">{t(($) => $.members.no_matches)}</p>
      ) : (
        found.length > 0 && <MemberList members={found} projectTitles={projectTitles} {...list} />
      )}
    </>
  )
}
