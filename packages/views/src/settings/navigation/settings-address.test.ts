import { expect, it } from 'vitest'
import { movedAppsHref, resolveSettingsLocation, settingsHref } from './settings-address.ts'

it.each([
  ['', { tab: 'profile' }],
  ['section=name', { tab: 'profile', section: 'name' }],
  ['tab=preferences&section=theme', { tab: 'appearance', section: 'mode' }],
  ['tab=preferences&section=style', { tab: 'appearance', section: 'theme' }],
  ['tab=preferences&section=appearance', { tab: 'appearance' }],
  ['tab=preferences&section=timezone', { tab: 'preferences', section: 'timezone' }],
  ['tab=preferences', { tab: 'preferences' }],
  ['tab=chat', { tab: 'preferences', section: 'chat' }],
  ['tab=apps&connected=github', { tab: 'apps', section: 'accounts' }],
  ['tab=apps&connected=github&scope=team', { tab: 'apps' }],
  ['tab=integrations&error=composio_connect_failed&scope=team', { tab: 'apps' }],
  ['tab=integrations&connected=1', { tab: 'apps', section: 'accounts' }],
  ['tab=integrations&integration=vcs', { tab: 'code', section: 'code-hosting' }],
  ['tab=integrations', { tab: 'channels' }],
  ['tab=slack&section=x', { tab: 'channels' }],
  ['tab=repositories', { tab: 'code', section: 'repositories' }],
  ['tab=repositories&section=pr-linking', { tab: 'code', section: 'pr-linking' }],
  ['tab=unheard-of&section=a&integration=b', { tab: 'unheard-of', section: 'a', integration: 'b' }],
])('reads the settings address "?%s"', (query, location) => {
  expect(resolveSettingsLocation(new URLSearchParams(query))).toEqual(location)
})

it('builds an address that drops the old place and keeps what belongs to others', () => {
  const current = new URLSearchParams('tab=labels&scope=skill&connected=1')
  expect(settingsHref('/a/settings', current, 'members')).toBe('/a/settings?tab=members&connected=1')
  expect(settingsHref('/a/settings', current, 'members', { section: 'links' })).toBe(
    '/a/settings?tab=members&connected=1&section=links',
  )
  const editor = new URLSearchParams('tab=workflows&workflow=new&template=software')
  expect(settingsHref('/a/settings', editor, 'workflows')).toBe('/a/settings?tab=workflows')
})

it('sends retired links on to the Apps page with their result', () => {
  const failed = new URLSearchParams('tab=apps&error=composio_connect_failed&reason=denied&scope=x')
  expect(movedAppsHref('/a/apps', new URLSearchParams('tab=apps&connected='))).toBe('/a/apps')
  expect(movedAppsHref('/a/apps', failed, 'accounts')).toBe(
    '/a/apps?tab=accounts&error=composio_connect_failed&reason=denied',
  )
})
