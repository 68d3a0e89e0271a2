import { z } from 'zod'
import { ServerConfigSchema } from '../../config/server-config.ts'
import type { User } from '../../types/user.ts'
import type { Http } from '../http.ts'
import { flag, number, record, text, textOrNull } from './fields.ts'
import { callsOf, orElse, orFail } from './shapes.ts'

export const UserSchema: z.ZodType<User> = record({ id: z.string(), email: text, name: text })
export const userRecord = orFail(UserSchema, 'Invalid user response')

const signedIn = orFail(record({ token: z.string(), user: UserSchema }), 'Invalid sign-in response')

const SessionRenewalSchema = record({
  renewed: flag,
  token: text,
  expires_at: textOrNull,
  /** 0 asks for another check soon, for example after a failure. */
  check_again_in_seconds: number,
})

export const OIDCBindStartSchema = record({ authorize_url: text })

/**
 * Fails on an invalid response, so that the request is retried. An empty fallback would look like a server without any
 * features.
 */
export const readServerConfig = (http: Http) =>
  callsOf(http).read('GET /api/config', orFail(ServerConfigSchema, 'Invalid server configuration'))

export function sessionEndpoints(http: Http) {
  const { create, read, send } = callsOf(http)
  return {
    sendCode: (email: string) => send('POST /api/auth/send-code', { body: { email } }),

    verifyCode: (email: string, code: string) =>
      read('POST /api/auth/verify-code', signedIn, { body: { email, code } }),

    passwordLogin: (email: string, password: string) =>
      read('POST /api/auth/password', signedIn, { body: { email, password } }),

    googleLogin: (code: string, redirectUri: string) =>
      read('POST /api/auth/google', signedIn, { body: { code, redirect_uri: redirectUri } }),

    dingtalkLogin: (code: string, redirectUri: string) =>
      read('POST /api/auth/dingtalk', signedIn, { body: { code, redirect_uri: redirectUri } }),

    /**
     * The user of the session, or of a `token` that isn't stored yet. If that token is refused, the current session
     * stays signed in.
     */
    getMe: async (unkept: { token?: string } = {}): Promise<User> =>
      userRecord(await http.fetch('/api/me', { ...unkept, isUrgent: true }), 'GET /api/me'),

    refreshSession: () => create('POST /api/auth/refresh', orElse(SessionRenewalSchema, {})),

    /** Ends a cookie session. For a session with a token, deleting the token is enough. */
    logout: () => send('POST /api/auth/logout'),

    issueCliToken: () =>
      read('POST /api/auth/cli-token', orFail(record({ token: z.string() }), 'Invalid token response')),

    getConfig: () => readServerConfig(http),

    startOIDCBinding: async (profilePath: string) => {
      const answer = orElse(OIDCBindStartSchema, { authorize_url: '' })
      const { authorize_url } = await read('POST /api/me/oidc/start', answer, { body: { profile_path: profilePath } })
      if (!authorize_url) throw new Error('Enterprise authorization URL is missing')
      return authorize_url
    },
  }
}
