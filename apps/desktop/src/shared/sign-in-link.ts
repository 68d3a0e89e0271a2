/** Returns the token of a link with which a sign-in in the browser ends. Null for any other link. */
export const signInToken = ({ host, pathname, searchParams }: URL): string | null =>
  host + pathname === 'auth/callback' ? searchParams.get('token') || null : null
