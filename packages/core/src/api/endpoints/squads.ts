/*
 * Maps the squad endpoints to typed calls on the shared HTTP client. Answers are checked against
 * the schemas: lists fall back to empty when unusable, while a single squad fails with an error,
 * so that callers never take a made-up squad for a real one. Adding, removing and archiving go
 * through `send`, without a schema for the answer.
 */
import { z } from 'zod'
import type { Squad, SquadBrief, SquadMemberPreview, SquadMemberStatus } from '../../types/agent.ts'
import type { Http } from '../http.ts'
import { flag, listOf, record, text } from './fields.ts'
import { callsOf, orElse, orFail } from './shapes.ts'

const SquadSchema: z.ZodType<Squad> = record({
  id: z.string(),
  workspace_id: text,
  name: text,
  leader_id: text,
})
/**
 * `id` has no default, so an answer such as `{}` is rejected with this message.
 */
const squadRecord = orFail(SquadSchema, 'Invalid squad response')

/**
 * `member_id` is required because it ties the status to a member. The list is a plain array, so
 * one entry without it makes the whole answer fall back to an empty list.
 */
const SquadMemberStatusSchema: z.ZodType<SquadMemberStatus> = record({
  member_id: z.string(),
  status: text,
  active_issues: listOf(record({ issue_id: z.string(), identifier: text, title: text, issue_status: text })),
})
const SquadBriefSchema: z.ZodType<SquadBrief> = record({ member_id: z.string(), is_leader: flag, brief: text })

export function squadsEndpoints(http: Http) {
  const { create, read, send } = callsOf(http)
  return {
    /** Fetches all squads, including archived ones. */
    listSquads: () => read('GET /api/squads', orElse(z.array(SquadSchema), [])),

    getSquad: (squadId: string) => read('GET /api/squads/:id', squadRecord, { id: squadId }),

    createSquad: (squad: Pick<Squad, 'name' | 'leader_id'> & Partial<Pick<Squad, 'description' | 'avatar_url'>>) =>
      create('POST /api/squads', squadRecord, { body: squad }),

    // The type leaves out `id` and `workspace_id`, so a squad can't be moved to another workspace
    // here.
    updateSquad: (squadId: string, changes: Partial<Omit<Squad, 'id' | 'workspace_id'>>) =>
      read('PATCH /api/squads/:id', squadRecord, { id: squadId, body: changes }),

    /** Archives the squad. Despite its method, the endpoint deletes nothing. */
    deleteSquad: (squadId: string) => send('DELETE /api/squads/:id', { id: squadId }),

    addSquadMember: (squadId: string, member: SquadMemberPreview & { role?: string }) =>
      send('POST /api/squads/:id/members', { id: squadId, body: member }),

    /** `memberId` is the agent's id, or the person's user id. */
    removeSquadMember: (squadId: string, memberId: string) =>
      send('DELETE /api/squads/:id/members/:memberId', { id: squadId, memberId }),

    listSquadMemberStatuses: (squadId: string) =>
      read('GET /api/squads/:id/member-status', orElse(z.array(SquadMemberStatusSchema), []), { id: squadId }),

    // Unlike the other lists, this one arrives wrapped in an object, so the fallback has the same
    // shape and `briefs` is taken out afterwards.
    listSquadBriefs: async (squadId: string) => {
      const answer = orElse(record({ briefs: listOf(SquadBriefSchema) }), { briefs: [] })
      return (await read('GET /api/squads/:id/briefs', answer, { id: squadId })).briefs
    },
  }
}
