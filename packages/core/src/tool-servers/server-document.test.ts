/*
 * Covers the tool server document: finding servers and their transport, writing and removing them,
 * converting an entry to the form and back, and validating raw JSON and names. Many cases are
 * contradictory or malformed entries.
 */
import { expect, it } from 'vitest'
import {
  canFormEdit,
  configFromForm,
  formFromConfig,
  listManagedMcpServers,
  mcpTransport,
  parseServerJson,
  removeManagedMcpServer,
  serverNameError,
  upsertManagedMcpServer,
} from './server-document.ts'

// A set command wins over the type, and even an empty list counts as set. The type is matched in
// lower case but not trimmed, so “ stdio” stays unknown.
it.each([
  [{ command: 'npx', type: 'http' }, 'stdio'],
  [{ command: [] }, 'stdio'],
  [{ type: 'SSE', url: 'https://x' }, 'sse'],
  [{ type: 'streamable-http' }, 'http'],
  [{ url: '' }, 'unknown'],
  [{ type: ' stdio' }, 'unknown'],
])('knows the transport of %j', (entry, transport) => expect(mcpTransport(entry)).toBe(transport))

const names = (document: unknown) =>
  listManagedMcpServers(document).map(({ name, container }) => `${container}.${name}`)

it('lists both containers by name, and of two servers with one name the first', () => {
  const document = { mcpServers: { gamma: {}, b: {}, c: 'text' }, mcp: { b: {}, Beta: {}, alpha: {}, c: {} } }
  // mcpServers.c is text and not an entry, so mcp.c takes the name.
  expect(names(document)).toEqual(['mcp.alpha', 'mcpServers.b', 'mcp.Beta', 'mcp.c', 'mcpServers.gamma'])
  const [, b] = listManagedMcpServers(document)
  expect(names(removeManagedMcpServer(document, b!))).toContain('mcp.b')
  for (const other of [null, [], 'x', { mcpServers: [1], mcp: 'y' }]) expect(names(other)).toEqual([])
})

// Only the booleans count: the text “false” leaves a server on.
it.each([
  [{ enabled: 'false' }, true],
  [{ enabled: false, disabled: false }, false],
  [{ disabled: true }, false],
])('reads whether %j is on', (entry, enabled) =>
  expect(listManagedMcpServers({ mcp: { a: entry } })[0]?.enabled).toBe(enabled),
)

it('writes and removes a server in its own container and keeps the rest of the document', () => {
  const document = { theme: 'x', mcp: { a: { url: '1' }, b: { url: '2' } } }
  const [a] = listManagedMcpServers(document)
  const renamed = upsertManagedMcpServer(document, a!, 'z', a!.config)
  // Compared as text, because toEqual ignores key order and z must come last.
  expect(JSON.stringify(renamed)).toBe('{"theme":"x","mcp":{"b":{"url":"2"},"z":{"url":"1"}}}')
  expect(upsertManagedMcpServer({ mcpServers: ['broken'] }, null, 'n', {})).toEqual({ mcpServers: { n: {} } })
  const place = { container: 'mcp', name: 'a' } as const
  expect(removeManagedMcpServer({ theme: 'x', mcp: { a: {} } }, place)).toEqual({ theme: 'x' })
  expect(removeManagedMcpServer({ mcp: { a: {} } }, place)).toBeNull()
})

it('turns an entry into the form and back without losing foreign keys', () => {
  const entry = { command: ['npx', '-y', 'pack'], environment: { A: '1' }, timeout: 3 }
  // The command list is split into program and arguments, environment becomes env, and timeout
  // travels through extras to the front.
  expect(JSON.stringify(configFromForm(formFromConfig(entry)))).toBe(
    '{"timeout":3,"command":"npx","args":["-y","pack"],"env":{"A":"1"}}',
  )
  // The form has no SSE choice, so saving turns it into http. canFormEdit refuses such entries.
  expect(configFromForm(formFromConfig({ type: 'sse', url: ' https://x ' }))).toEqual({
    type: 'http',
    url: 'https://x',
  })
  // A separate args list replaces the rest of the command, so b is lost, and the number 1 is
  // dropped.
  expect(formFromConfig({ command: ['a', 'b'], args: ['c', 1] })).toMatchObject({ command: 'a', args: ['c'] })
})

// False where the round trip would change the entry: a trailing empty argument is cut, and the
// number 80 would become text.
it.each([
  [{ command: 'npx', args: ['-y'], env: { A: '1' }, timeout: 3 }, true],
  [{ type: 'http', url: 'https://x', headers: { A: 'b' } }, true],
  [{ type: 'sse', url: 'https://x' }, false],
  [{ type: 'other' }, false],
  [{ command: ['a', 'b'], args: ['c'] }, false],
  [{ command: 'a', args: ['', 'b'] }, true],
  [{ command: 'a', args: ['b', ''] }, false],
  [{ command: 'a', env: { PORT: 80 } }, false],
  [{ command: 'a', url: 'https://x' }, false],
])('knows whether the form can hold %j', (entry, can) => expect(canFormEdit(entry)).toBe(can))

it('refuses raw entries that start nothing', () => {
  expect(parseServerJson('[]')).toEqual({ ok: false, error: 'not_object' })
  // The type alone is no target, and an empty command counts as unset.
  expect(parseServerJson('{"command":"","type":"stdio"}')).toEqual({ ok: false, error: 'missing_target' })
  expect(parseServerJson('{"url":"x","environment":{}}')).toEqual({ ok: true, entry: { url: 'x', environment: {} } })
  expect(parseServerJson('{')).toMatchObject({ ok: false })
})

// The name is trimmed before the checks, the pattern takes ASCII letters only, and an edited
// server may keep its own name although it is in the taken set.
it.each([
  [' ', 'dialog_name_required'],
  ['a b', 'dialog_name_invalid'],
  ['größe', 'dialog_name_invalid'],
  [' taken ', 'dialog_name_duplicate'],
  ['own', null],
  ['new-1_b', null],
])('judges the name “%s”', (name, error) => expect(serverNameError(name, new Set(['taken', 'own']), 'own')).toBe(error))
