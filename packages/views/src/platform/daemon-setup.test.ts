import { expect, it } from 'vitest'
import { daemonCommands } from './daemon-setup.ts'

const ready = {
  status: 'ready',
  target: 'self_host',
  serverUrl: 'https://work.example/api/',
  appUrl: 'https://work.example',
} as const

it('writes the commands that connect a machine to this server', () => {
  expect(daemonCommands(ready)).toEqual({
    status: 'ready',
    setupCmd: 'quorvel setup self-host --server-url https://work.example/api --app-url https://work.example',
    tokenCmd: [
      'quorvel config set server_url https://work.example/api',
      'quorvel config set app_url https://work.example',
      'quorvel login --token <YOUR_TOKEN>',
      'quorvel daemon start',
    ].join('\n'),
  })
  expect(daemonCommands({ ...ready, target: 'cloud' })).toMatchObject({ status: 'ready', setupCmd: 'quorvel setup' })
})

it.each([
  { when: 'the server has not answered yet', config: { status: 'loading' }, status: 'loading' },
  { when: 'the target is unknown', config: { target: 'unknown' }, status: 'unknown' },
  { when: 'an address is missing', config: { appUrl: '' }, status: 'incomplete' },
  { when: 'an address would run in the shell', config: { appUrl: 'https://a.example/$(id)' }, status: 'incomplete' },
] as const)('writes none when $when', ({ config, status }) => {
  expect(daemonCommands({ ...ready, ...config })).toEqual({ status })
})
