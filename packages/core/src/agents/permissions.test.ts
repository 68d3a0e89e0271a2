/*
 * Checks who may start an agent and who may edit an agent or a skill. Each row pairs a resource
 * with a person and names the expected reason, from which the test derives whether the action is
 * allowed. The rows also fix the order of the checks, since several rules can apply to one person.
 */
import { describe, expect, it } from 'vitest'
import type { Agent } from '../types/agent.ts'
import type { MemberRole } from '../types/workspace.ts'
import { canAssignAgentToIssue, canEditAgent, canEditSkill } from './permissions.ts'

/**
 * The person is ann unless a row says otherwise. A null role alone means signed in but not a
 * member, while two nulls mean signed out.
 */
const as = (role: MemberRole | null, userId: string | null = 'ann') => ({ userId, role })
/**
 * The intersection with object removes null and undefined from the type, so that it can serve as a
 * rest parameter.
 */
const open = (...invocation_targets: Agent['invocation_targets'] & object): Partial<Agent> => ({
  permission_mode: 'public_to',
  invocation_targets,
})
const everyone = { target_type: 'workspace' } as const

describe('starting an agent', () => {
  // The guest check comes before ownership, so a guest is refused even their own agent. Ownership
  // comes before membership, so ann keeps hers without a role. The team row uses the id ann to
  // show that a matching id counts only for a target of type member.
  it.each<[string, Partial<Agent>, ReturnType<typeof as>, string]>([
    ['a signed-out person', open(everyone), as(null, null), 'not_authenticated'],
    ['a guest who owns it', { owner_id: 'ann' }, as('guest'), 'guest_role'],
    ['its owner, no member any more', { owner_id: 'ann', permission_mode: 'private' }, as(null), 'allowed'],
    [
      'an admin, when it is personal',
      { owner_id: 'bob', permission_mode: 'private' },
      as('admin'),
      'private_visibility',
    ],
    ['a member, when it is open to all', open(everyone), as('member'), 'allowed'],
    ['somebody from outside, when it is open to all', open(everyone), as(null), 'not_member'],
    ['a person it names', open({ target_type: 'member', target_id: 'ann' }), as(null), 'allowed'],
    ['a person it does not name', open({ target_type: 'member', target_id: 'bob' }), as('owner'), 'private_visibility'],
    ['a team', open({ target_type: 'team', target_id: 'ann' }), as('member'), 'private_visibility'],
    ['anybody, when it names nobody', { permission_mode: 'public_to' }, as('member'), 'private_visibility'],
  ])('by %s', (_who, agent, context, reason) => {
    const decision = canAssignAgentToIssue(agent, context)
    expect(decision).toMatchObject({ reason, allowed: reason === 'allowed' })
    // A refusal must carry a message, and a permission must not.
    expect(decision.message !== '').toBe(!decision.allowed)
  })
})

// Unlike starting, editing is open to admins whoever made the resource. An unknown maker matches
// nobody, which leaves only admins.
it.each<[string, string | null, ReturnType<typeof as>, string]>([
  ['a signed-out person', null, as(null, null), 'not_authenticated'],
  ['a guest who made it', 'ann', as('guest'), 'guest_role'],
  ['an admin', 'bob', as('admin'), 'allowed'],
  ['whoever made it', 'ann', as(null), 'allowed'],
  ['another member', 'bob', as('member'), 'not_resource_owner'],
  ['a member, when nobody is known to have made it', null, as('member'), 'not_resource_owner'],
])('editing an agent or a skill by %s', (_who, maker, context, reason) => {
  // Both functions share one rule and differ in the field that names the maker, so one table
  // serves both.
  expect(canEditAgent({ owner_id: maker }, context).reason).toBe(reason)
  expect(canEditSkill({ created_by: maker }, context).reason).toBe(reason)
})
