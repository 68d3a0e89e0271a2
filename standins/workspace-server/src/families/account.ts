/*
 * Answers requests of signed-in people about their own account: profile, password, prompts and
 * personal access tokens. Changes of the account go through `update`, which writes the caller's
 * own record and returns it as `showUser` presents it. A personal token consists of two records:
 * the session, which makes it work, and a `PersonalToken`, which gives it a name in the list. They
 * are created together and deleted together.
 */
import { randomBytes } from 'node:crypto'
import { PERSONAL_TOKEN_PREFIX } from '@quorvel/core/auth/personal-token.ts'
import { starPromptDue } from '@quorvel/core/issues/star-prompt-due.ts'
import type { User } from '@quorvel/core/types/user.ts'
import type { UserCall } from '../engine/call.ts'
import { type Fields, number, oneOf, optional, readFields, record, text, textIn } from '../engine/fields.ts'
import { hashPassword, isPassword } from '../engine/passwords.ts'
import { memberships, showMember, users } from '../engine/people.ts'
import { records, type Stored } from '../engine/records.ts'
import { gone, refuse } from '../engine/refusal.ts'
import { signedIn } from '../engine/routes.ts'
import type { Store } from '../engine/store.ts'
import { endSession, lastUseOf, startSession } from '../engine/tokens.ts'
import { change, insert, type News, remove } from '../engine/write.ts'
import { without } from '../engine/without.ts'

type Account = User & Stored & { password_hash?: string }

/**
 * Clients learn from `has_password` whether there is a password, and never receive the hash.
 */
export const showUser = (user: Account): User => ({
  ...without(user, 'password_hash', 'revision'),
  has_password: user.password_hash !== undefined,
  star_prompt_shown_count: user.star_prompt_shown_count ?? 0,
  // Always sent. If the field is missing, clients assume that the server can't store it.
  whats_new_seen_version: user.whats_new_seen_version ?? null,
})

/** The latest client version that this server reports. */
export const SERVER_VERSION = '0.3.0'

/**
 * `fields` receives the record as stored at the time of the write, so values that depend on the
 * old ones should be computed from `held`.
 */
const update = (call: UserCall, fields: (held: Account) => Partial<Account>, announce?: () => News[]) =>
  showUser(change<Account>(call, users, call.user.id, { fields, ...(announce && { announce }) }))

/** Events for the user's colleagues in all workspaces, who see the new name and picture. */
const profileNews = ({ store, user }: UserCall): News[] =>
  memberships.list(store, { ownerId: user.id }).map((membership) => ({
    type: 'member:updated',
    payload: { member: showMember(store, membership) },
    workspaceId: membership.workspace_id,
  }))

const profile: Fields = {
  name: text(1, 100),
  avatar_url: optional(text()),
  language: optional(oneOf('en', 'zh-Hans', 'zh-Hant', 'ko', 'ja', 'ru', 'fr', 'es')),
  timezone: optional(text(0, 60)), // if empty, clients use the device's time zone
  profile_description: optional(text(0, 2000)),
  onboarding_questionnaire: optional(record),
}

/**
 * The entry that people see in their list of tokens. It doesn't contain the token itself.
 */
interface PersonalToken extends Stored {
  owner_id: string
  name: string
  /**
   * The start of the token, by which its owner can recognize it.
   */
  token_prefix: string
  /**
   * Leads to the session, which has the time of the last use and has to end when this entry is
   * deleted.
   */
  session_id: string
  expires_at?: string
}
const personalTokens = records<PersonalToken>('personal_token', 'access token')
const showToken = (store: Store, { id, name, token_prefix, created_at, expires_at, session_id }: PersonalToken) => ({
  id,
  name,
  token_prefix,
  created_at,
  last_used_at: lastUseOf(store, session_id),
  expires_at: expires_at ?? null,
})

/** Without `days`, the token never expires. */
export function createPersonalToken(store: Store, userId: string, name: string, days?: number) {
  // One commit for both records, because a session without an entry would not appear in the list
  // and could not be deleted there.
  return store.commit(() => {
    // 7 days become 604,800,000 milliseconds. 0 and negative numbers count as no limit, like a
    // missing value.
    const lifetime = days !== undefined && days > 0 ? days * 24 * 60 * 60 * 1000 : null
    const { id, token, expires_at } = startSession(store, userId, { kind: 'personal', lifetime })
    // Stores the prefix and the first four characters of the session id, and no part of the
    // signature.
    const held = insert({ store }, personalTokens, {
      owner_id: userId,
      name,
      token_prefix: token.slice(0, PERSONAL_TOKEN_PREFIX.length + 4),
      session_id: id,
      ...(expires_at && { expires_at }),
    })
    // The only response with the whole token. The list shows just its start.
    return { ...showToken(store, held), token }
  })
}

/**
 * Compares the numbers in versions by value, so `0.10.0` is newer than `0.9.0`, which a plain text
 * comparison would reverse. An older version never replaces a newer one.
 */
const newer = (one: string | null | undefined, other: string) =>
  !one || one.localeCompare(other, 'en', { numeric: true }) < 0 ? other : one

export const accountRoutes = [
  signedIn('GET /api/me', ({ user }) => showUser(user)),
  signedIn('DELETE /api/me/dingtalk', (call) => update(call, () => ({ dingtalk_bound: false }))),
  signedIn('PATCH /api/me', (call) =>
    update(
      call,
      () => readFields(profile, call.body, false),
      () => profileNews(call),
    ),
  ),
  signedIn('PUT /api/me/password', (call) =>
    update(call, (held) => {
      const { new_password: wanted } = readFields({ new_password: text(8, 200) }, call.body, true)
      // Accounts without a password can set their first one without this check.
      if (held.password_hash && !isPassword(textIn(call.body, 'current_password'), held.password_hash))
        refuse(400, 'The current password is not right.', { code: 'wrong_password' })
      return { password_hash: hashPassword(wanted as string, randomBytes(16).toString('hex')) }
    }),
  ),
  signedIn('POST /api/me/onboarding', (call) =>
    update(call, (held) => ({ onboarded_at: held.onboarded_at ?? call.store.now() })),
  ),
  signedIn('POST /api/me/whats-new', (call) =>
    update(call, (held) => ({
      whats_new_seen_version: newer(held.whats_new_seen_version, textIn(call.body, 'version')),
    })),
  ),
  signedIn('POST /api/me/star-prompt/showings', (call) => {
    const now = Date.parse(call.store.now())
    const { star_prompt_shown_count: shown = 0 } = call.user
    // A missing count is passed as 0.
    const granted = starPromptDue({ ...call.user, star_prompt_shown_count: shown }, now)
    if (!granted) return { granted, user: showUser(call.user) }
    // Counts only showings that were granted, so the first one stores 1.
    const shownNow = { star_prompt_shown_count: shown + 1, star_prompt_last_shown_at: call.store.now() }
    return { granted, user: update(call, () => shownNow) }
  }),
  signedIn('POST /api/me/star-prompt/star', (call) =>
    update(call, () => ({ star_prompt_starred_at: call.store.now() })),
  ),
  // Usage reports are accepted but not stored.
  signedIn('PUT /api/client-usage', () => undefined),
  signedIn('POST /api/feedback', (call) => {
    // Checks the message and then drops it.
    readFields({ message: text(1, 20_000) }, call.body, true)
  }),

  signedIn('GET /api/tokens', ({ store, user }) =>
    personalTokens.list(store, { ownerId: user.id }).map((held) => showToken(store, held)),
  ),
  signedIn('POST /api/tokens', (call) => {
    const { name, expires_in_days: days } = readFields(
      { name: text(1, 100), expires_in_days: optional(number) },
      call.body,
      true,
    )
    return createPersonalToken(call.store, call.user.id, name as string, days as number | undefined)
  }),
  signedIn('DELETE /api/tokens/:id', (call) => {
    const id = call.params['id'] ?? ''
    // An unknown id gives `undefined` here, so it gets the same response as a token of someone
    // else.
    if (personalTokens.find(call.store, id)?.owner_id !== call.user.id) return gone('access token')
    // `remove` runs first and returns the deleted entry, whose `session_id` names the session to
    // end. Without `endSession`, the token would disappear from the list but still work.
    return call.store.commit(() => endSession(call.store, remove(call, personalTokens, id, {}).session_id))
  }),
]
