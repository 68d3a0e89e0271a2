/*
 * Fills the sidebar of a member's page with the profile and the agents that the member owns. The
 * member comes in as a prop, so the profile shows at once, while the agents are picked from the
 * workspace's agent list when that query has answered. A missing joining date or an empty list of
 * agents leaves out its row or section.
 */
import { agentListOptions } from '@quorvel/core/agents/agent-list.ts'
import { useLocale, useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import type { Member } from '@quorvel/core/types/workspace.ts'
import { useQuery } from '@tanstack/react-query'
import { ActorAvatar } from '../../actors/actor-avatar.tsx'
import { ObjectPanelSection, ObjectProperty } from '../../layout/object-page/object-panel.tsx'
import { AppLink } from '../../navigation/app-link.tsx'

/** A member's profile and agents. */
export function MemberProperties({ member }: { member: Member }) {
  const { t } = useT('members')
  const { t: ofLayout } = useT('layout')
  const locale = useLocale()
  const paths = useWorkspacePaths()
  // An empty list stands in while the query loads or if it fails, so the section for agents is
  // simply absent then.
  const { data: agents = [] } = useQuery(agentListOptions(useWorkspaceId()))
  const { user_id, email, created_at, role } = member
  // Archived agents are dropped before the count, so the number in the heading matches the links
  // below it.
  const owned = agents.filter(({ owner_id, archived_at }) => owner_id === user_id && !archived_at)
  const joined = created_at ? new Date(created_at) : undefined
  // `new Date` does not throw on text it cannot parse but returns an invalid date, and `format`
  // throws a `RangeError` for one. This check leaves out the row before that can happen.
  const hasJoined = joined && !Number.isNaN(joined.getTime())
  // A role that has no translation is shown as the plain value from `role`, by way of
  // `defaultValue`.
  return (
    <>
      <ObjectPanelSection title={ofLayout(($) => $.object_page.properties)}>
        <ObjectProperty label={t(($) => $.detail.role)}>
          {t(($) => $.role[role], { defaultValue: role })}
        </ObjectProperty>
        <ObjectProperty label={t(($) => $.detail.email)}>
          <span title={email} className="truncate select-text">
            {email}
          </span>
        </ObjectProperty>
        {hasJoined && (
          <ObjectProperty label={t(($) => $.detail.joined)}>
            {new Intl.DateTimeFormat(locale, { dateStyle: 'medium' }).format(joined)}
          </ObjectProperty>
        )}
      </ObjectPanelSection>
      {owned.length > 0 && (
        <ObjectPanelSection title={t(($) => $.card.agents_section, { count: owned.length })}>
          {owned.map(({ id, name }) => (
            <AppLink
              key={id}
              href={paths.agentDetail(id)}
              newTabTitle={name}
              className="-mx-2 flex h-8 items-center gap-2 rounded-sm px-2 text-label font-normal hover:bg-surface-hover"
            >
              <ActorAvatar actorType="agent" actorId={id} size="xs" profileLink={false} showStatusDot />
              <span className="truncate">{name}</span>
            </AppLink>
          ))}
        </ObjectPanelSection>
      )}
    </>
  )
}
