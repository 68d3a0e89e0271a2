export interface OAuthClient {
  clientId: string
  redirectUri: string
  state?: string
}

export interface DingTalkClient extends OAuthClient {
  authorizeUrl: string
  scope?: string
}

/** Adds query parameters to a URL that may already have some. */
export function withQuery(address: string, query: Record<string, string>): string {
  return `${address}${address.includes('?') ? '&' : '?'}${new URLSearchParams(query)}`
}

export const googleAddress = ({ clientId, redirectUri, state }: OAuthClient): string =>
  withQuery('https://accounts.google.com/o/oauth2/v2/auth', {
    client_id: clientId,
    redirect_uri: redirectUri,
    response_type: 'code',
    scope: 'openid email profile',
    access_type: 'offline',
    prompt: 'select_account',
    ...(state && { state }),
  })

export const dingTalkAddress = ({ authorizeUrl, clientId, redirectUri, scope, state }: DingTalkClient): string =>
  withQuery(authorizeUrl, {
    client_id: clientId,
    redirect_uri: redirectUri,
    response_type: 'code',
    scope: scope || 'openid',
    prompt: 'consent',
    ...(state && { state }),
  })
