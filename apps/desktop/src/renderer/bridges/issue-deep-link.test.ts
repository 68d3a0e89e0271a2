import { expect, it } from 'vitest'
import { parseIssueDeepLink } from './issue-deep-link.ts'

const app = 'https://work.example.com/team/'
const link = (path: string, url: string, scheme = 'quorvel') =>
  `${scheme}://open/${path}?url=${encodeURIComponent(url)}`

it.each([
  {
    what: 'an issue with its anchor',
    link: link('issue', 'https://work.example.com/team/acme/issues/QRV-1?view=2#comment-3'),
    path: '/acme/issues/QRV-1?view=2#comment-3',
  },
  {
    what: 'an issue by a scheme of the installation',
    link: link('issue', `${app}acme/issues/QRV-1`, 'kite'),
    path: '/acme/issues/QRV-1',
  },
  {
    what: 'a chat with its session alone',
    link: link('chat', `${app}acme/chat?session=abc-1&agent=2#end`),
    path: '/acme/chat?session=abc-1',
  },
  { what: 'a chat without a session', link: link('chat', `${app}acme/chat?agent=2`), path: '/acme/chat' },
])('opens $what', ({ link: value, path }) => {
  expect(parseIssueDeepLink(value, app)).toMatchObject({ workspaceSlug: 'acme', path })
})

it.each([
  'https://other.example.com/team/acme/issues/QRV-1',
  'https://work.example.com/acme/issues/QRV-1',
  'https://work.example.com/teams/acme/issues/QRV-1',
  'http://work.example.com/team/acme/issues/QRV-1',
])('says that %s belongs to another server', (url) => {
  expect(parseIssueDeepLink(link('issue', url), app)).toEqual({ kind: 'other-instance' })
})

it.each([
  link('issue', 'https://ann:secret@work.example.com/team/acme/issues/QRV-1'),
  link('issue', 'file:///team/acme/issues/QRV-1'),
  link('issue', `${app}acme/projects/1`),
  link('issue', `${app}acme/issues/%E0%A4%A`),
  link('chat', `${app}acme/chat?session=-abc`),
  link('chat', `${app}acme/chat?session=${'a'.repeat(65)}`),
  link('chat', `${app}Acme/chat`),
  link('settings', `${app}acme/settings`),
  'quorvel://open/issue',
  'nonsense',
])('ignores %s', (value) => expect(parseIssueDeepLink(value, app)).toBeUndefined())
