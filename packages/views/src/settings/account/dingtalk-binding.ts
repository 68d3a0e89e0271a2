import { withQuery } from '../../auth/oauth-addresses.ts'

const CALLBACK_PATH = '/auth/dingtalk/callback'

export interface DingTalkSettings {
  clientId: string
  authorizeUrl: string
  redirectUri: string
  scope: string
}

/** Returns the path under which the web application runs on its server, which is the part of the redirect URL before the callback path. */
function basePathOf(redirectUri: string): string {
  const pathname = URL.canParse(redirectUri) ? new URL(redirectUri).pathname : redirectUri
  return pathname.endsWith(CALLBACK_PATH) ? pathname.slice(0, -CALLBACK_PATH.length) : ''
}

/** Returns the URL on which a signed-in user connects a DingTalk account. `place` is the path to return to afterwards. */
export function dingTalkBindingAddress(
  { clientId, authorizeUrl, redirectUri, scope }: DingTalkSettings,
  appUrl: string,
  place: string,
): string {
  const redirect = redirectUri || `${appUrl}${CALLBACK_PATH}`
  const base = basePathOf(redirect)
  const next = base && place.startsWith(`${base}/`) ? place.slice(base.length) : place
  return withQuery(authorizeUrl, {
    client_id: clientId,
    redirect_uri: redirect,
    response_type: 'code',
    scope: scope || 'openid',
    state: `mode:bind,next:${next}`,
    prompt: 'consent',
  })
}
