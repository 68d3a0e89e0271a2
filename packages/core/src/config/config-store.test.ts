import { beforeEach, describe, expect, it } from 'vitest'
import { normalizeCommandURL } from './command-url.ts'
import { configStore, receiveServerConfig, resetConfigStore } from './config-store.ts'
import { ServerConfigSchema } from './server-config.ts'

beforeEach(resetConfigStore)

const receive = (answer: object) => {
  receiveServerConfig(ServerConfigSchema.parse(answer))
  return configStore.getState()
}

describe('what the server announces', () => {
  const addresses = { daemon_server_url: 'https://api.work.example', daemon_app_url: 'https://work.example/' }

  it.each([
    { when: 'a signed CDN has no address', answer: { cdn_signed: true }, holds: { cdnDomain: '', cdnSigned: false } },
    {
      when: 'an ability is announced as text',
      answer: { workspace_creation_disabled: 'true', theme_store_enabled: 'true', local_worktree_supported: true },
      holds: { workspaceCreationDisabled: false, themeStoreEnabled: false, localWorktreeSupported: true },
    },
    {
      when: 'both daemon addresses can stand in a command',
      answer: addresses,
      holds: { daemonSetupTarget: 'self_host', daemonConfigStatus: 'ready' },
    },
    {
      when: 'one daemon address is missing',
      answer: { ...addresses, daemon_app_url: undefined },
      holds: { daemonSetupTarget: 'unknown', daemonAppUrl: '' },
    },
    {
      when: 'the target is named',
      answer: { ...addresses, daemon_setup_target: 'cloud' },
      holds: { daemonSetupTarget: 'cloud' },
    },
    {
      when: 'no repository is announced',
      answer: {},
      holds: { repositoryUrl: 'https://github.com/quorvel/quorvel' },
    },
    {
      when: 'a repository is announced, but no address for its stars',
      answer: { repository_url: 'https://code.work.example/fork' },
      holds: { repositoryUrl: 'https://code.work.example/fork', repositoryStarsUrl: '' },
    },
  ])('is read soundly when $when', ({ answer, holds }) => {
    expect(receive(answer)).toMatchObject(holds)
  })

  it('does not outlive a move to another server', () => {
    receive({ cdn_domain: 'cdn.one.example', cdn_signed: true, server_version: '4.1' })
    resetConfigStore()
    expect(receive({})).toMatchObject({ cdnDomain: '', cdnSigned: false, serverVersion: '' })
  })
})

it.each([
  ['https://work.example:8443/api/', 'https://work.example:8443/api'],
  [' http://localhost:8080 ', 'http://localhost:8080'],
  ['http://[::1]:8080', 'http://[::1]:8080'],
  ['', undefined],
  ['work.example', undefined],
  ['file:///etc/passwd', undefined],
  ['https://work.example/$(reboot)', undefined],
  ['https://work.example; reboot', undefined],
  ['https://work.example\nreboot', undefined],
  ['https://name:word@work.example', undefined],
])('lets %j into a command as %j', (address, expected) => {
  expect(normalizeCommandURL(address)).toBe(expected)
})
