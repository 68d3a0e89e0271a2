import { expect, it } from 'vitest'
import {
  getInitialRuntimeConfig,
  LOCAL_DEV_RUNTIME_CONFIG,
  parseRuntimeConfig,
  runtimeConfigFromDevEnv,
  SERVER_URL_KEY,
} from './runtime-config.ts'

const config = (apiUrl: string, wsUrl: string, appUrl: string) => ({ schemaVersion: 1, apiUrl, wsUrl, appUrl })

it.each([
  {
    when: 'the server has a host for its API',
    file: { apiUrl: ' HTTPS://API.Team.example:443/ ' },
    read: config('https://api.team.example', 'wss://api.team.example/ws', 'https://team.example'),
  },
  {
    when: 'two labels are the whole domain',
    file: { apiUrl: 'http://api.example:8080/v1/?x=1#y' },
    read: config('http://api.example:8080/v1', 'ws://api.example:8080/v1/ws', 'http://api.example:8080/v1'),
  },
  {
    when: 'all three addresses are given',
    file: { apiUrl: 'https://a.example/x//', wsUrl: 'wss://b.example/live/', appUrl: 'http://c.example/', more: 1 },
    read: config('https://a.example/x', 'wss://b.example/live', 'http://c.example'),
  },
  {
    when: 'they contain a password, which is removed',
    file: { apiUrl: 'https://ann:secret@team.example/x', appUrl: 'https://ann:secret@web.example' },
    read: config('https://team.example/x', 'wss://team.example/x/ws', 'https://web.example'),
  },
])('reads the addresses when $when', ({ file, read }) => {
  expect(parseRuntimeConfig(JSON.stringify({ schemaVersion: 1, ...file }))).toEqual(read)
})

const server = { schemaVersion: 1, apiUrl: 'https://team.example' }
it.each([
  ['no JSON', '{', /^Invalid desktop runtime config JSON: ./],
  ['a list', '[]', /: expected a JSON object$/],
  ['a version in quotes', { ...server, schemaVersion: '1' }, /^Unsupported .* schemaVersion: expected 1$/],
  ['no server', { schemaVersion: 1 }, /: apiUrl must be a non-empty string$/],
  ['a web address of null', { ...server, appUrl: null }, /: appUrl must be a non-empty string when set$/],
  ['a blank socket address', { ...server, wsUrl: ' ' }, /: wsUrl must be a non-empty string when set$/],
  ['no address at all', { ...server, apiUrl: 'team' }, /: apiUrl must be a valid URL$/],
  ['a file server', { ...server, apiUrl: 'ftp://team.example' }, /: apiUrl must use http or https$/],
  ['a web address for the socket', { ...server, wsUrl: 'https://team.example' }, /: wsUrl must use ws or wss$/],
])('says what is wrong with %s', (_what, file, message) => {
  expect(() => parseRuntimeConfig(typeof file === 'string' ? file : JSON.stringify(file))).toThrow(message)
})

it('finds the server of a development run', () => {
  expect(runtimeConfigFromDevEnv({ apiUrl: '' })).toEqual(LOCAL_DEV_RUNTIME_CONFIG)
  expect(runtimeConfigFromDevEnv({ apiUrl: 'http://127.0.0.1:9001' })).toEqual(
    config('http://127.0.0.1:9001', 'ws://127.0.0.1:9001/ws', LOCAL_DEV_RUNTIME_CONFIG.appUrl),
  )
  expect(() => runtimeConfigFromDevEnv({ wsUrl: 'http://localhost' })).toThrow('QUORVEL_DEV_WS_URL must use ws or wss')
})

it.each([
  { when: 'a server was chosen', chosen: 'https://mine.example/', apiUrl: 'https://mine.example', kept: true },
  { when: 'none was chosen', chosen: undefined, apiUrl: 'https://team.example', kept: false },
  { when: 'the chosen one is no address', chosen: 'mine', apiUrl: 'https://team.example', kept: false },
])('starts the page with $apiUrl when $when', ({ chosen, apiUrl, kept }) => {
  const stored = new Map(chosen ? [[SERVER_URL_KEY, chosen]] : [])
  const storage = { getItem: (key: string) => stored.get(key) ?? null, removeItem: (key: string) => stored.delete(key) }
  const loaded = { ok: true, config: parseRuntimeConfig(JSON.stringify(server)) } as const
  expect(getInitialRuntimeConfig(loaded, storage)).toMatchObject({ ok: true, config: { apiUrl } })
  expect(stored.has(SERVER_URL_KEY)).toBe(kept)

  const broken = { ok: false, error: { message: 'broken' } } as const
  expect(getInitialRuntimeConfig(broken, storage)).toBe(broken)
})
