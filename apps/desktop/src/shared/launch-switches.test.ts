import { describe, expect, it } from 'vitest'
import { encodeIssueWindowArgument, parseIssueWindowPath, parseIssueWindowRequest } from './issue-window.ts'
import { readDesktopWindowContext, readSystemLocale } from './launch-switches.ts'
import { encodeWorkspaceWindowArgument, parseWorkspaceWindowPath } from './workspace-window.ts'

describe('the address of an issue window', () => {
  it.each([
    ['/acme/issues/ACM-12', '/acme/issues/ACM-12'],
    ['/acme/issues/ACM-12?comment=3#end', '/acme/issues/ACM-12?comment=3#end'],
    ['/acme/./issues/x/../ACM-12', '/acme/issues/ACM-12'],
    ['/acme/issues/%41CM-12', '/acme/issues/ACM-12'],
  ])('%s opens %s', (path, opened) => expect(parseIssueWindowPath(path)?.path).toBe(opened))

  it.each([
    '/acme/issues/ACM-12/edit',
    '/acme/issues',
    '/acme/projects/ACM-12',
    '//acme/issues/ACM-12',
    '/\\elsewhere/issues/ACM-12',
    '/Acme/issues/ACM-12',
    '/acme/issues/a%20b',
    '/acme/issues/a%2Fb',
    '/acme/issues/%E0%A4%A',
    `/acme/issues/${'a'.repeat(129)}`,
    `/acme/issues/a?${'x'.repeat(2048)}`,
    'https://elsewhere.example/acme/issues/ACM-12',
    undefined,
  ])('%s opens nothing', (path) => expect(parseIssueWindowPath(path)).toBeUndefined())

  it('cuts a long title and names one without', () => {
    const titled = (title: unknown) => parseIssueWindowRequest({ path: '/acme/issues/a', title })?.title
    expect([titled('x'.repeat(300)), titled('  '), titled(undefined)]).toEqual(['x'.repeat(256), 'Issue', 'Issue'])
  })
})

it.each([
  ['/acme', true],
  ['/acme?view=1', true],
  ['/acme/inbox', true],
  ['/acme-labs/inbox', false],
  ['acme', false],
  [`/acme/${'x'.repeat(2048)}`, false],
])('the path %s belongs to acme: %s', (path, belongs) =>
  expect(parseWorkspaceWindowPath('acme', path)).toBe(belongs ? path : undefined),
)

describe('what a page learns of its window', () => {
  const workspace = encodeWorkspaceWindowArgument('acme')
  const issue = encodeIssueWindowArgument({ path: '/acme/issues/ACM-1?a=b', title: 'Secret' })
  const main = { kind: 'main', workspaceSlug: 'acme' }

  it.each([
    { when: 'nothing is said', switches: [], context: { kind: 'main' } },
    { when: 'a workspace is named', switches: ['--other', workspace], context: main },
    { when: 'the workspace is none', switches: ['--quorvel-workspace-window=-Acme'], context: { kind: 'main' } },
    {
      when: 'an issue is named',
      switches: [workspace, issue],
      context: {
        kind: 'issue',
        path: '/acme/issues/ACM-1?a=b',
        title: 'Issue', // other users of the machine can read the switches
        workspaceSlug: 'acme',
        issueId: 'ACM-1',
      },
    },
    { when: 'the issue is badly encoded', switches: ['--quorvel-issue-window=%E0%A4%A', workspace], context: main },
    { when: 'the issue is no record', switches: ['--quorvel-issue-window=%7B', workspace], context: main },
    {
      when: 'the issue is elsewhere',
      switches: ['--quorvel-issue-window=%7B%22path%22%3A%22%2Fx%22%7D'],
      context: { kind: 'main' },
    },
  ])('$when', ({ switches, context }) => expect(readDesktopWindowContext(switches)).toEqual(context))

  it.each([
    [[], 'en'],
    [['--quorvel-locale='], ''],
    [['--quorvel-locale=zh-TW'], 'zh-TW'],
  ])('its language with %j is "%s"', (switches, locale) => expect(readSystemLocale(switches)).toBe(locale))
})
