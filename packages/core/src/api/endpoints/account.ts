/*
 * Builds the calls for a person's own account: profile, password, onboarding, prompts, usage
 * reports, feedback and access tokens. callsOf turns the HTTP client into read, which passes each
 * response through a reader, and send, which is given none. The calls under /api/me return the
 * user in their response, so a caller can update its copy without a second request.
 */
import { z } from 'zod'
import type { PersonalAccessToken, User } from '../../types/user.ts'
import type { Http } from '../http.ts'
import { record, text } from './fields.ts'
import { userRecord, UserSchema } from './session.ts'
import { callsOf, orElse, orFail } from './shapes.ts'

const PersonalAccessTokenSchema: z.ZodType<PersonalAccessToken> = record({
  id: z.string(),
  name: text,
  token_prefix: text,
  created_at: text,
})
/** The only response that contains the token itself. */
const CreatedTokenSchema: z.ZodType<PersonalAccessToken & { token: string }> = record({
  id: z.string(),
  name: text,
  token_prefix: text,
  created_at: text,
  token: z.string().min(1),
})

export type OnboardingCompletionPath = 'skip_existing' | 'full' | 'runtime_skipped' | 'invite_accept'

/**
 * Neither field has a fallback here: a response without a boolean `granted` fails the claim
 * instead of being taken for a yes or a no.
 */
const StarPromptShowingSchema = record({ granted: z.boolean(), user: UserSchema })

/** One day's usage of the agent programs of this installation. */
export interface ClientUsageReport {
  install_id: string
  runtime:
    | { probe_result: 'error' }
    | {
        probe_result: 'success'
        runtime_count: number
        provider_summary: unknown
        online_count: number
        offline_count: number
      }
}

export interface Feedback {
  message: string
  url?: string
  workspace_id?: string
  kind?: string
  context?: unknown
}

export function accountEndpoints(http: Http) {
  const { read, send } = callsOf(http)
  return {
    updateMe: (
      patch: Partial<
        Pick<User, 'language' | 'timezone' | 'name' | 'avatar_url' | 'profile_description' | 'onboarding_questionnaire'>
      >,
    ) => read('PATCH /api/me', userRecord, { body: patch }),

    updatePassword: (passwords: { current_password?: string; new_password: string }) =>
      read('PUT /api/me/password', userRecord, { body: passwords }),

    markOnboardingComplete: (completion: { completion_path: OnboardingCompletionPath; workspace_id?: string }) =>
      read('POST /api/me/onboarding', userRecord, { body: completion }),

    /** Asks whether the star prompt may be shown now, and counts it as shown if so. */
    claimStarPromptShowing: () =>
      read('POST /api/me/star-prompt/showings', orFail(StarPromptShowingSchema, 'Invalid star prompt response')),

    markStarPromptStarred: () => read('POST /api/me/star-prompt/star', userRecord),

    /** The server keeps the newer of the stored and the sent version. */
    markWhatsNewSeen: (version: string) => read('POST /api/me/whats-new', userRecord, { body: { version } }),

    // After a failed probe the report has no counts at all, so a failure can't be mistaken for
    // zero runtimes.
    upsertClientUsage: (report: ClientUsageReport) => send('PUT /api/client-usage', { body: report }),

    createFeedback: (feedback: Feedback) => send('POST /api/feedback', { body: feedback }),

    // One entry without a string id makes the whole array invalid, and the result is then an empty
    // list, not an error.
    listPersonalAccessTokens: () => read('GET /api/tokens', orElse(z.array(PersonalAccessTokenSchema), [])),

    // Fails where the list falls back: a missing or empty `token` is an error, because no later
    // response can supply it.
    createPersonalAccessToken: (token: { name: string; expires_in_days?: number }) =>
      read('POST /api/tokens', orFail(CreatedTokenSchema, 'Invalid token response'), { body: token }),

    revokePersonalAccessToken: (id: string) => send('DELETE /api/tokens/:id', { id }),
  }
}
