import { isRecord, recordOf } from '../lib/is-record.ts'
import { omit } from '../lib/omit.ts'

// An agent's tool servers are stored as a free-form JSON document. Fields that this client doesn't edit are saved
// unchanged.

export type JsonObject = Readonly<Record<string, unknown>>
export type ServerContainer = 'mcpServers' | 'mcp'
export type ServerTransport = 'stdio' | 'sse' | 'http' | 'unknown'

const CONTAINERS: readonly ServerContainer[] = ['mcpServers', 'mcp']

/** One server that the document lists. */
export interface ManagedMcpServer {
  name: string
  /** The server's entry in the document, unchanged. */
  config: JsonObject
  container: ServerContainer
  transport: ServerTransport
  enabled: boolean
}

const isSet = (value: unknown) =>
  value !== undefined && value !== null && value !== false && value !== 0 && value !== ''

/**
 * Returns how to connect to a tool server. The fields of its entry can contradict each other: a command takes
 * precedence over the type, and the type "sse" over a URL.
 */
export function mcpTransport({ type, command, url }: JsonObject): ServerTransport {
  const tag = typeof type === 'string' ? type.toLowerCase() : ''
  if (isSet(command) || tag === 'local' || tag === 'stdio') return 'stdio'
  if (tag === 'sse') return 'sse'
  return isSet(url) || tag === 'remote' || tag === 'http' || tag === 'streamable-http' ? 'http' : 'unknown'
}

/**
 * Lists the document's servers, sorted by name. Of two servers with one name, only the one in `mcpServers` is listed.
 */
export function listManagedMcpServers(document: unknown): ManagedMcpServer[] {
  const listed = new Map<string, ManagedMcpServer>()
  for (const container of CONTAINERS)
    for (const [name, config] of Object.entries(recordOf(recordOf(document)[container])))
      if (!listed.has(name) && isRecord(config))
        listed.set(name, {
          name,
          config,
          container,
          transport: mcpTransport(config),
          enabled: config['enabled'] !== false && config['disabled'] !== true,
        })
  return [...listed.values()].toSorted((a, b) => a.name.localeCompare(b.name))
}

type ServerPlace = Pick<ManagedMcpServer, 'name' | 'container'>

/**
 * Adds a server, or replaces the one described by `previous`. A replaced server stays in its container, but moves to
 * the end.
 */
export function upsertManagedMcpServer(
  document: unknown,
  previous: ServerPlace | null,
  name: string,
  entry: JsonObject,
): Record<string, unknown> {
  const held = recordOf(document)
  const container = previous?.container ?? 'mcpServers'
  const others = previous ? omit(recordOf(held[container]), [previous.name]) : recordOf(held[container])
  return { ...held, [container]: Object.fromEntries([...Object.entries(others), [name, entry]]) }
}

/** Removes a server. Returns null if the document is then empty. */
export function removeManagedMcpServer(
  document: unknown,
  { name, container }: ServerPlace,
): Record<string, unknown> | null {
  if (!isRecord(document)) return null
  const others = omit(recordOf(document[container]), [name])
  const next = Object.keys(others).length > 0 ? { ...document, [container]: others } : omit(document, [container])
  return Object.keys(next).length > 0 ? next : null
}

export interface KeyValueRow {
  key: string
  value: string
}

/**
 * State of the form for a tool server. It keeps the fields of both transports, so that switching between them loses
 * nothing.
 */
export interface McpServerForm {
  transport: 'stdio' | 'http'
  command: string
  args: string[]
  env: KeyValueRow[]
  url: string
  headers: KeyValueRow[]
  /** Fields of the stored entry for which the form has no input. */
  extras: JsonObject
}

const FORM_KEYS = ['type', 'command', 'args', 'env', 'environment', 'url', 'headers']
const isText = (value: unknown): value is string => typeof value === 'string'
const textsIn = (value: unknown): string[] => (Array.isArray(value) ? value.filter(isText) : [])

export const pairsFromRecord = (value: unknown): KeyValueRow[] =>
  Object.entries(recordOf(value)).map(([key, held]) => ({ key, value: isText(held) ? held : JSON.stringify(held) }))

/** Converts the rows of a form to an object. Rows without a key are left out. Returns undefined if no row is left. */
export function recordFromPairs(rows: readonly KeyValueRow[]): Record<string, string> | undefined {
  const named = rows.flatMap(({ key, value }) => (key.trim() === '' ? [] : [[key.trim(), value] as const]))
  return named.length > 0 ? Object.fromEntries(named) : undefined
}

export function formFromConfig(entry: JsonObject): McpServerForm {
  const [program = '', ...programArgs] = isText(entry['command']) ? [entry['command']] : textsIn(entry['command'])
  return {
    transport: mcpTransport(entry) === 'stdio' ? 'stdio' : 'http',
    command: program,
    args: Array.isArray(entry['args']) ? textsIn(entry['args']) : programArgs,
    env: pairsFromRecord(entry['env'] ?? entry['environment']),
    url: isText(entry['url']) ? entry['url'] : '',
    headers: pairsFromRecord(entry['headers']),
    extras: omit(entry, FORM_KEYS),
  }
}

export const EMPTY_SERVER_FORM: McpServerForm = { ...formFromConfig({}), transport: 'stdio' }

export function configFromForm(form: McpServerForm): Record<string, unknown> {
  if (form.transport === 'http') {
    const headers = recordFromPairs(form.headers)
    return { ...form.extras, type: 'http', url: form.url.trim(), ...(headers && { headers }) }
  }
  const env = recordFromPairs(form.env)
  // Enter in the last argument adds an empty field. If it stays empty, it is not saved.
  const args = form.args.slice(0, form.args.findLastIndex((argument) => argument !== '') + 1)
  return {
    ...form.extras,
    command: form.command.trim(),
    ...(args.length > 0 && { args }),
    ...(env && { env }),
  }
}

const holdsOnlyTexts = (value: unknown) =>
  value === undefined || value === null || (isRecord(value) && Object.values(value).every(isText))
/** A list that ends with an empty string can't be edited in the form, because `configFromForm` would shorten it. */
const isTextList = (value: unknown) =>
  value === undefined || (Array.isArray(value) && value.every(isText) && value.at(-1) !== '')

/** Whether the form can edit the entry without losing any of it. */
export function canFormEdit(entry: JsonObject): boolean {
  const { command, args, env, environment, url, headers } = entry
  const transport = mcpTransport(entry)
  const isProgram = transport === 'stdio'
  if (!isProgram && transport !== 'http') return false
  if (isProgram ? isSet(url) || isSet(headers) : isSet(args) || isSet(env) || isSet(environment)) return false
  if (Array.isArray(command) && (args !== undefined || !isTextList(command))) return false
  return isTextList(args) && [env, environment, headers].every(holdsOnlyTexts) && !(isSet(env) && isSet(environment))
}

export type ServerJson =
  | { ok: true; entry: JsonObject }
  /** "not_object", "missing_target", or the message of the JSON parser. */
  | { ok: false; error: string }

export function parseServerJson(text: string): ServerJson {
  let value: unknown
  try {
    value = JSON.parse(text)
  } catch (error) {
    return { ok: false, error: (error instanceof Error && error.message) || 'invalid JSON' }
  }
  if (!isRecord(value)) return { ok: false, error: 'not_object' }
  return isSet(value['command']) || isSet(value['url'])
    ? { ok: true, entry: value }
    : { ok: false, error: 'missing_target' }
}

export type ServerNameError = 'dialog_name_required' | 'dialog_name_invalid' | 'dialog_name_duplicate'

/** Validates a tool server's name. `ownName` is the present name of an edited server, which it can keep. */
export function serverNameError(name: string, taken: ReadonlySet<string>, ownName?: string): ServerNameError | null {
  const trimmed = name.trim()
  if (trimmed === '') return 'dialog_name_required'
  if (!/^[\w-]+$/.test(trimmed)) return 'dialog_name_invalid'
  return trimmed !== ownName && taken.has(trimmed) ? 'dialog_name_duplicate' : null
}

const LABELS: Readonly<Record<string, string | undefined>> = {
  stdio: 'stdio',
  local: 'stdio',
  sse: 'SSE',
  http: 'HTTP',
  remote: 'HTTP',
  'streamable-http': 'HTTP',
}

/** The displayed name of a transport. It is the same in every language. */
export const mcpTransportLabel = (transport: string): string => {
  const tag = transport.trim()
  return (Object.hasOwn(LABELS, tag.toLowerCase()) && LABELS[tag.toLowerCase()]) || tag || '–'
}
