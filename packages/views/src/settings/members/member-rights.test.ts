import type { Member, MemberRole } from '@quorvel/core/types/workspace.ts'
import { expect, it } from 'vitest'
import { memberRights, offeredRoles } from './member-rights.ts'

const person = (role: MemberRole, user_id: string = role): Member => ({
  id: `m-${user_id}`,
  user_id,
  name: '',
  email: '',
  role,
})

it.each<[viewer: MemberRole, member: MemberRole, rights: string]>([
  ['owner', 'owner', 'change remove'],
  ['owner', 'member', 'change resetPassword remove'],
  ['admin', 'owner', ''],
  ['admin', 'admin', 'change remove'],
  ['admin', 'guest', 'change remove'],
  ['member', 'guest', ''],
])('an %s may do with an %s: %s', (viewer, member, rights) => {
  const found = memberRights(person(viewer, 'viewer'), person(member))
  expect(Object.entries(found).flatMap(([name, holds]) => (holds ? name : []))).toEqual(
    rights.split(' ').filter(Boolean),
  )
  expect(Object.values(memberRights(person(viewer), person(viewer)))).toEqual([false, false, false])
})

it.each<[viewer: MemberRole, member: MemberRole, guests: boolean, offered: string]>([
  ['owner', 'member', true, 'owner admin member guest'],
  ['owner', 'member', false, 'owner admin member'],
  ['admin', 'member', true, 'admin member guest'],
  ['owner', 'guest', false, 'admin member guest'],
])('an %s can make of a %s (guests: %s): %s', (viewer, member, guests, offered) =>
  expect(offeredRoles(person(viewer), person(member), guests)).toEqual(offered.split(' ')),
)
