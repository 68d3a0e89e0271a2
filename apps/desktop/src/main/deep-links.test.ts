/*
 * Checks which links are turned into requests and which are refused, and how a link is found among
 * launch arguments.
 */
import { expect, it } from 'vitest'
import { linkAmong, parseDeepLink } from './deep-links.ts'

/**
 * The encoded address and the fragment show that the payload is the whole link, unchanged.
 */
const open = 'quorvel://open/issue?url=https%3A%2F%2Fwork.example%2Facme#x'

// In a query `%2B` is a plus and `+` a space. `%E0%A4%A` is a broken escape, so the invitation is
// refused instead of throwing.
it.each([
  ['quorvel://auth/callback?token=a%2Bb+c', { kind: 'auth:token', payload: { token: 'a+b c', source: 'link' } }],
  ['quorvel://auth/callback?token=', undefined],
  ['quorvel://auth/callback', undefined],
  ['quorvel://AUTH/callback?token=a', undefined],
  ['quorvel://auth/other?token=a', undefined],
  ['quorvel://invite/in%20vite', { kind: 'invite:open', payload: 'in vite' }],
  ['quorvel://invite/%E0%A4%A', undefined],
  ['quorvel://invite/', undefined],
  [open, { kind: 'issue:open', payload: open }],
  ['quorvel://open/chat', { kind: 'issue:open', payload: 'quorvel://open/chat' }],
  ['quorvel://open/project', undefined],
  ['other://open/chat', undefined],
  ['quorvel:auth/callback?token=a', undefined],
  ['quorvel:open/issue', undefined],
  ['quorvel', undefined],
])('%s', (link, request) => expect(parseDeepLink(link, 'quorvel')).toEqual(request))

it('finds the first link among the arguments of a start', () => {
  expect(linkAmong(['node', '--flag', 'quorvel:none', 'quorvel://a', 'quorvel://b'], 'quorvel')).toBe('quorvel://a')
  expect(linkAmong(['node'], 'quorvel')).toBeUndefined()
})
