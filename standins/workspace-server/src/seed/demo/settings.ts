/*
 * Seeds the access side of a workspace as mira: personal tokens, invitations, share links and
 * private projects. Tokens and invitations are created under a clock set back by some days, so
 * that they look older than the seed run. Expiry dates count from the real time given, not from
 * that earlier clock.
 */
import type { MemberRole } from '@quorvel/core/types/workspace.ts'
import { insert } from '../../engine/write.ts'
import { createPersonalToken } from '../../families/account.ts'
import { invitations, links } from '../../families/invitations.ts'
import { addMembers, projects, type StoredProject } from '../../projects/projects.ts'
import type { Cast } from './cast.ts'
import type { PersonKey } from './people.ts'

const day = 86_400_000

/** Adds access tokens, pending invitations, share links, and private projects that the workspace's owner can't see. */
export function addSettings(cast: Cast, now: Date): void {
  const call = cast.as('mira')
  const { store, workspace, userId } = call
  // Negative days lie in the past, positive ones in the future.
  const from = (days: number) => new Date(now.getTime() + days * day).toISOString()
  const place = { workspace_id: workspace.id, owner_id: userId }

  store.during({ now: () => from(-12) }, () => {
    createPersonalToken(store, userId, 'Release script', 90)
    createPersonalToken(store, userId, 'Laptop terminal')
  })
  // Made two days ago and valid for five more, the invitations span seven days in all; the first
  // link spans 28.
  store.during({ now: () => from(-2) }, () => {
    for (const [email, role] of [
      ['nora.lindqvist@larkfield.example', 'member'],
      ['audit@brightwater.example', 'admin'],
    ] satisfies [string, MemberRole][])
      insert(call, invitations, { ...place, email, role, expires_at: from(5) })
    const link = { ...place, role: 'member' as const }
    insert(call, links, { ...link, code: 'summer-interns', use_count: 3, max_uses: 10, expires_at: from(26) })
    // Without a limit or an expiry date, unlike the link above.
    insert(call, links, { ...link, code: 'whole-company', use_count: 14 })
  })

  // The caller is in none of these lists. The last project names nobody, so its lead is recorded
  // on the project but not passed as a member.
  const hidden: { title: string; icon: string; lead: PersonKey; people: PersonKey[]; archived?: boolean }[] = [
    { title: 'Office move', icon: '📦', lead: 'jonas', people: ['jonas', 'ana', 'tomas', 'yuki'] },
    { title: 'Supplier talks', icon: '🤝', lead: 'ana', people: ['ana'], archived: true },
    { title: 'Hiring 2025', icon: '🗂️', lead: 'jonas', people: [] },
  ]
  for (const { title, icon, lead, people, archived } of hidden) {
    const project = insert<StoredProject>(call, projects, {
      workspace_id: workspace.id,
      title,
      icon,
      status: 'in_progress',
      priority: 'none',
      lead_type: 'member',
      lead_id: cast.actor(lead).id,
      visibility: 'private',
      ...(archived && { archived_at: from(-30) }),
    })
    addMembers(
      call,
      project,
      people.map((key) => cast.actor(key).id),
    )
  }
}
