/*
 * Signs users in and out, and tells clients what this server offers. A mailed code is stored by
 * one route and used up by the next, which then signs the user in through signIn, as the password
 * route does. Codes are held in memory for each store, while sessions are read from its database.
 * Refreshing and signing out work on the session of the current call.
 */
import { randomInt } from 'node:crypto'
import type { UserCall } from '../engine/call.ts'
import { textIn } from '../engine/fields.ts'
import { isPassword } from '../engine/passwords.ts'
import { skillSources } from '../skills/practice-sources.ts'
import { users } from '../engine/people.ts'
import { refuse } from '../engine/refusal.ts'
import { open, signedIn } from '../engine/routes.ts'
import type { Store } from '../engine/store.ts'
import { endSession, sessionLifetime, startSession } from '../engine/tokens.ts'
import { insert } from '../engine/write.ts'
import { SERVER_VERSION, showUser } from './account.ts'

const codeLifetime = 10 * 60 * 1000
/**
 * After five checks the code is refused, even if the sixth try is right.
 */
const mostAttempts = 5
/**
 * The expiry is in milliseconds since 1970, and attempts counts every comparison, including a
 * correct one.
 */
interface MailedCode {
  code: string
  expires: number
  attempts: number
}
/**
 * Codes are lost when the process ends. The weak keys keep stores apart and let a discarded store
 * take its codes with it.
 */
const codes = new WeakMap<Store, Map<string, MailedCode>>()
const codesOf = (store: Store) => {
  const held = codes.get(store) ?? new Map<string, MailedCode>()
  codes.set(store, held)
  return held
}

/**
 * Trimming and lower case give one spelling to both the code map and the user lookup. The pattern
 * wants one @ with text on both sides, but no dot.
 */
const addressIn = (body: Record<string, unknown>): string => {
  const email = textIn(body, 'email').trim().toLowerCase()
  return /^[^\s@]+@[^\s@]+$/.test(email) ? email : refuse(400, 'Enter a whole e-mail address.')
}

/**
 * The lookup is an exact comparison, so the address must come from addressIn. An unknown address
 * gets a new user, named after the part before the @.
 */
function signIn(store: Store, email: string) {
  const user =
    users.list(store).find((candidate) => candidate.email === email) ??
    insert({ store }, users, { email, name: email.split('@')[0] ?? email })
  return { token: startSession(store, user.id).token, user: showUser(user) }
}

/**
 * In seconds, unlike the code lifetime above, which is in milliseconds.
 */
const oneWeek = 7 * 24 * 60 * 60

export const sessionRoutes = [
  open('GET /api/config', ({ store: { baseUrl, offersDingTalk, offersThemes, offersDocs } }) => ({
    allow_signup: true,
    attachment_public_url: baseUrl,
    daemon_server_url: baseUrl,
    daemon_app_url: baseUrl,
    daemon_setup_target: 'self_host',
    server_version: SERVER_VERSION,
    feature_flags: {
      workspace_guests: true,
      docs_v1: offersDocs,
      plugins_v1: true,
      composio_mcp_apps: true,
      cloud_runtime: true,
    },
    agent_conversation_starters_supported: true,
    issue_create_properties_supported: true,
    comment_delete_keep_replies_supported: true,
    webhook_payload_conditions_supported: true,
    vcs_integration_available: true,
    theme_store_enabled: offersThemes,
    local_worktree_supported: true,
    skill_sources: skillSources,
    repository_url: `${baseUrl}/repository`,
    repository_stars_url: `${baseUrl}/api/repository`,
    ...(offersDingTalk && { dingtalk_client_id: 'practice', dingtalk_authorize_url: `${baseUrl}/dingtalk/authorize` }),
  })),

  open('GET /api/repository', () => ({ stargazers_count: 37_600 })),

  open('POST /api/auth/send-code', ({ store, body }) => {
    const email = addressIn(body)
    // The number runs from 0 to 999999 and is padded to six digits, so 42 becomes "000042".
    const code = String(randomInt(1_000_000)).padStart(6, '0')
    // A new request replaces the earlier code and starts counting attempts from 0 again.
    codesOf(store).set(email, { code, expires: Date.parse(store.now()) + codeLifetime, attempts: 0 })
    // No email is sent. The code is printed in the terminal.
    console.log(`Mail to ${email}: your sign-in code is ${code}`)
  }),

  open('POST /api/auth/verify-code', ({ store, body }) => {
    const email = addressIn(body)
    const mailed = codesOf(store).get(email)
    // A code that was never sent, is too old or was tried too often gets the same answer.
    if (!mailed || mailed.expires < Date.parse(store.now()) || mailed.attempts >= mostAttempts)
      return refuse(400, 'This code has expired. Ask for a new one.', { code: 'code_expired' })
    // Counted before the comparison, so that a wrong code uses up an attempt. This changes the
    // object held in the map, so it need not be stored again.
    mailed.attempts += 1
    if (mailed.code !== textIn(body, 'code').trim())
      return refuse(400, 'This code is not right. Check the latest mail.', { code: 'wrong_code' })
    // Removed before signing in, so a code works once.
    codesOf(store).delete(email)
    return signIn(store, email)
  }),

  open('POST /api/auth/password', ({ store, body }) => {
    const email = addressIn(body)
    const user = users.list(store).find((candidate) => candidate.email === email)
    if (!isPassword(textIn(body, 'password'), user?.password_hash))
      return refuse(400, 'E-mail address or password is not right.', { code: 'wrong_password' })
    return signIn(store, email)
  }),

  open('POST /api/auth/google', () => refuse(503, 'Signing in with Google is not set up on this server.')),
  open('POST /api/auth/dingtalk', () => refuse(503, 'Signing in with DingTalk is not set up on this server.')),

  signedIn('POST /api/auth/refresh', ({ store, user, sessionId }) => {
    const session = store.db.get<{ expires_at: string | null }>('SELECT expires_at FROM sessions WHERE id = ?', [
      sessionId,
    ])
    // A session without an expiry date has infinite time left and is therefore not renewed.
    const left = session?.expires_at ? Date.parse(session.expires_at) - Date.parse(store.now()) : Infinity
    // A new token is given out only when half of the lifetime or less remains.
    if (left > sessionLifetime / 2)
      return { renewed: false, expires_at: session?.expires_at ?? null, check_again_in_seconds: oneWeek }
    // The old token stays valid until it expires, because other windows still use it.
    const { token, expires_at } = startSession(store, user.id)
    return { renewed: true, token, expires_at, check_again_in_seconds: oneWeek }
  }),

  signedIn('POST /api/auth/logout', ({ store, sessionId }: UserCall) => endSession(store, sessionId)),
  signedIn('POST /api/auth/cli-token', ({ store, user }) => ({ token: startSession(store, user.id).token })),
]
