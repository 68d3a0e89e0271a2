const COOKIE = 'quorvel_signup_source'
const LIFETIME_SECONDS = 30 * 24 * 60 * 60
const LONGEST_VALUE = 96
const LONGEST_COOKIE = 512
const campaignParameters = ['utm_source', 'utm_medium', 'utm_campaign', 'utm_content', 'utm_term']

/** Stores where a new visitor came from in a cookie, which the server reads when they sign up. */
export function captureSignupSource(): void {
  if (typeof document === 'undefined' || new RegExp(`(^|; )${COOKIE}=[^;]`).test(document.cookie)) return
  const source = readSignupSource(window.location.href, document.referrer)
  const json = JSON.stringify(source)
  if (Object.keys(source).length === 0 || json.length > LONGEST_COOKIE) return
  document.cookie = `${COOKIE}=${encodeURIComponent(json)}; path=/; max-age=${LIFETIME_SECONDS}; samesite=lax`
}

/** Keeps only the referrer's origin, because its path and query can contain sign-in codes. */
export function readSignupSource(address: string, referrer: string): Record<string, string> {
  const page = URL.parse(address)
  const source: Record<string, string> = {}
  for (const name of campaignParameters) {
    const value = page?.searchParams.get(name)
    if (value) source[name] = value.slice(0, LONGEST_VALUE)
  }
  const origin = URL.parse(referrer)?.origin
  if (origin && origin !== 'null' && origin !== page?.origin) source['referrer_origin'] = origin.slice(0, LONGEST_VALUE)
  return source
}
