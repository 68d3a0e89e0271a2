/*
 * Tests sealing and opening against a fake key store. The mocked door collects the handlers by
 * channel, and `ask` calls them as a page's request would. The shared `system` object sets which
 * key and backend the fake reports, and is reset before each test.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { registerSecrets } from './secrets.ts'

type Answer = (value: unknown) => Promise<string | null>

/**
 * Hoisted because `vi.mock` factories run before the module's ordinary constants exist.
 */
const system = vi.hoisted(() => ({ hasKey: true, backend: 'gnome_libsecret', answers: new Map<string, Answer>() }))
vi.mock('./page-door.ts', () => ({
  answerAtOnce: (channel: string, work: Answer) => void system.answers.set(channel, work),
}))
vi.mock('electron', () => ({
  app: { isPackaged: true },
  safeStorage: {
    isAsyncEncryptionAvailable: async () => system.hasKey,
    getSelectedStorageBackend: () => system.backend,
    encryptStringAsync: async (text: string) => Buffer.from(`key ${text}`),
    decryptStringAsync: async (sealed: Buffer) => ({ result: sealed.toString().slice('key '.length) }),
  },
}))
const ask = (channel: string, value: unknown) => system.answers.get(channel)!(value)

beforeEach(() => {
  Object.assign(system, { hasKey: true, backend: 'gnome_libsecret' })
  // Registering again replaces the handlers in the map and starts with a new "already warned"
  // flag, which the count of one warning below relies on.
  registerSecrets()
})

it('encrypts texts and nothing else', async () => {
  const sealed = await ask('secret:seal', 'a secret')
  expect(sealed).not.toContain('a secret')
  expect(await ask('secret:open', sealed)).toBe('a secret')
  // An object is not a string, so both channels answer null.
  for (const channel of ['secret:seal', 'secret:open']) expect(await ask(channel, { sealed })).toBeNull()
})

it.each([
  { when: 'the system has no key', platform: 'darwin', hasKey: false, backend: '' },
  { when: 'the key is one that everybody knows', platform: 'linux', hasKey: true, backend: 'basic_text' },
])('seals nothing when $when, and says so once', async ({ platform, hasKey, backend }) => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {})
  // The backend is only checked on Linux, so the platform must be faked for the result to be the
  // same on every machine.
  vi.spyOn(process, 'platform', 'get').mockReturnValue(platform as NodeJS.Platform)
  Object.assign(system, { hasKey, backend })
  expect([await ask('secret:seal', 'a secret'), await ask('secret:seal', 'a secret')]).toEqual([null, null])
  expect(warn).toHaveBeenCalledOnce()
  expect(String(warn.mock.calls)).not.toContain('a secret')
  vi.restoreAllMocks()
})
