/*
 * Checks the address rules: what may be handed to the system, what counts as the application's own
 * page, where a window may navigate and what a log line reveals. The navigation rule builds on the
 * own-page rule and is stricter for the packaged page.
 */
import { expect, it } from 'vitest'
import { describeScheme, isSafeExternalHttpUrl } from './external-url.ts'
import { describeBlockedNavigation, mayNavigate } from './navigation-guard.ts'
import { isTrustedRendererURL } from './page-address.ts'

// The scheme may be in upper case, but an array that holds a good address is refused, because the
// value need not be a string.
it.each([
  ['https://team.example', true, 'scheme=https:'],
  ['HTTPS://team.example', true, 'scheme=https:'],
  ['mailto:a@team.example', false, 'scheme=mailto:'],
  ['file:///etc/passwd', false, 'scheme=file:'],
  ['javascript:alert(1)', false, 'scheme=javascript:'],
  ['team.example', false, 'invalid URL'],
  [['https://team.example'], false, 'invalid URL'],
])('hands %j to the system: %s', (url, isSafe, description) => {
  expect(isSafeExternalHttpUrl(url)).toBe(isSafe)
  expect(describeScheme(url)).toBe(description)
})

const file = 'file:///opt/app/index.html'
const own = 'app://quorvel/index.html'
const served = 'http://localhost:5173/'
// For a file page the path must match, while query and fragment are free. For the other schemes,
// host and port decide.
it.each([
  [file, `${file}?a=1#b`, true],
  [file, 'file:///etc/passwd', false],
  [file, 'https://team.example/opt/app/index.html', false],
  [own, 'app://quorvel/other', true],
  [own, 'app://other/index.html', false],
  [own, 'other://quorvel/index.html', false],
  [served, 'http://localhost:5173/issues', true],
  [served, 'http://localhost:5174/', false],
  [served, file, false],
  [served, 'nowhere', false],
])('from %s to %s: %s', (from, to, isTrusted) => {
  expect(isTrustedRendererURL(to, from)).toBe(isTrusted)
})

it.each([
  [own, `${own}?a=1#b`, true],
  [own, 'app://quorvel/issues', false],
  [own, 'https://team.example/index.html', false],
  [served, 'http://localhost:5173/issues', true],
])('a window that shows %s may navigate to %s: %s', (from, to, isAllowed) => {
  expect(mayNavigate(to, from)).toBe(isAllowed)
})

// The host includes the port, so :81 is kept. File and data addresses have an empty host, which
// leaves only the scheme.
it('never logs the path of a blocked address', () => {
  const blocked = ['https://team.example:81/secret', 'file:///home/anna/secret', 'data:text/html,secret', 'secret']
  expect(blocked.map(describeBlockedNavigation)).toEqual(['https://team.example:81', 'file:', 'data:', 'invalid URL'])
})
