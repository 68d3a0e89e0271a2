/*
 * Issues and checks the tokens that stand for sessions. The `sessions` table holds no token, only
 * an id: a token is that id, a dot and an HMAC of the id, made with a key kept in the `secrets`
 * table. `startSession` stores the row and returns the token. `sessionOf` goes the other way, from
 * the token to the row, its expiry and the signature. Personal tokens take the same path and
 * differ by a prefix.
 */
import { createHmac, randomBytes, timingSafeEqual } from 'node:crypto'
import { PERSONAL_TOKEN_PREFIX } from '@quorvel/core/auth/personal-token.ts'
import type { Store } from './store.ts'

const day = 24 * 60 * 60 * 1000
export const sessionLifetime = 30 * day

export interface Session {
  id: string
  user_id: string
  kind: 'session' | 'personal'
  created_at: string
  expires_at: string | null
}

/** Tokens contain a signature, so that the ids in the database can't be used as tokens. */
export function signature(store: Store, id: string): string {
  // The first call creates the key. If this row is deleted, the next call creates another key,
  // which no earlier token matches.
  let key = store.db.get<{ value: string }>("SELECT value FROM secrets WHERE name = 'tokens'")?.value
  if (!key) {
    key = randomBytes(32).toString('hex')
    store.db.run("INSERT INTO secrets (name, value) VALUES ('tokens', ?)", [key])
  }
  return createHmac('sha256', key).update(id).digest('hex')
}

export const tokenOf = (store: Store, { id, kind }: Pick<Session, 'id' | 'kind'>): string =>
  `${kind === 'personal' ? PERSONAL_TOKEN_PREFIX : ''}${id}.${signature(store, id)}`

/**
 * With `lifetime: null` the session never expires. If it is left out, the session lasts 30 days.
 */
export function startSession(
  store: Store,
  userId: string,
  { kind = 'session', lifetime = sessionLifetime }: { kind?: Session['kind']; lifetime?: number | null } = {},
): Session & { token: string } {
  const created = store.now()
  const session: Session = {
    id: randomBytes(16).toString('hex'),
    user_id: userId,
    kind,
    created_at: created,
    expires_at: lifetime === null ? null : new Date(Date.parse(created) + lifetime).toISOString(),
  }
  store.db.run('INSERT INTO sessions (id, user_id, kind, created_at, expires_at) VALUES (?, ?, ?, ?, ?)', [
    session.id,
    session.user_id,
    session.kind,
    session.created_at,
    session.expires_at,
  ])
  return { ...session, token: tokenOf(store, session) }
}

/**
 * An unknown id, an expired session and a wrong signature all give `undefined`. A token without a
 * dot has an empty `mac`, which fails the length check.
 */
export function sessionOf(store: Store, token: string): Session | undefined {
  const [id = '', mac = ''] = token.replace(PERSONAL_TOKEN_PREFIX, '').split('.')
  const session = store.db.get<Session>('SELECT * FROM sessions WHERE id = ?', [id])
  // Compares times as text, which requires `store.now()` to have the format of `toISOString()`.
  if (!session || (session.expires_at && session.expires_at <= store.now())) return undefined
  return isSignature(store, id, mac) ? session : undefined
}

export function isSignature(store: Store, of: string, given: string): boolean {
  const [expected, held] = [Buffer.from(signature(store, of)), Buffer.from(given)]
  // `timingSafeEqual` throws if the lengths differ, so they are compared first.
  return held.length === expected.length && timingSafeEqual(held, expected)
}

/** Records when a personal token was used, so that users can find and revoke unused ones. */
export const noteUse = (store: Store, id: string): void =>
  void store.db.run('UPDATE sessions SET last_used_at = ? WHERE id = ?', [store.now(), id])

/**
 * `null` means either that the token was never used or that the session doesn't exist.
 */
export const lastUseOf = (store: Store, id: string): string | null =>
  store.db.get<{ last_used_at: string | null }>('SELECT last_used_at FROM sessions WHERE id = ?', [id])?.last_used_at ??
  null

export const endSession = (store: Store, id: string): void =>
  void store.db.run('DELETE FROM sessions WHERE id = ?', [id])
