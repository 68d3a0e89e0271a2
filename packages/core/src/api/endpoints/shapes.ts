import type { z } from 'zod'
import { workspaceHeader, type Http } from '../http.ts'
import { parseWithFallback } from '../parse.ts'
import { path, queryString } from '../path.ts'

/**
 * An endpoint as warnings name it and as a search finds it: 'GET /api/projects/:id/members'. Its path values, ":name" or
 * "{name}", are given by name and escaped. A "?" at the end is sent even without a query.
 */
export type Endpoint = `${'GET' | 'POST' | 'PUT' | 'PATCH' | 'DELETE'} /api/${string}`

type NamesIn<Path extends string> = Path extends `${string}{${infer Name}}${infer Rest}`
  ? Name | NamesIn<Rest>
  : Path extends `${string}:${infer Name}/${infer Rest}`
    ? Name | NamesIn<`/${Rest}`>
    : Path extends `${string}:${infer Name}`
      ? Name
      : never

export interface Sent {
  /** Undefined values are left out; `onlySet` leaves out empty ones too. Never a secret: paths are logged with their query. */
  query?: Record<string, string | number | boolean | undefined>
  /** Sent as JSON, or as it is when it is a form. */
  body?: unknown
  headers?: Record<string, string>
  /** Addresses this workspace instead of the current one. */
  workspaceSlug?: string | null
  signal?: AbortSignal
  /** A POST that writes nothing. */
  readOnly?: boolean
  /** What warnings call the endpoint, where its path does not tell enough. */
  label?: string
}

/** What goes with a call: path values by their names, and the rest. */
type SentTo<To extends Endpoint> = [NamesIn<To>] extends [never]
  ? [sent?: Sent]
  : [sent: Sent & Record<NamesIn<To>, string | number>]

/** Turns the body of an answer into what the method answers. */
export type Answer<Value> = (data: unknown, endpoint: string) => Value

const pathValue = /:(\w+)|\{(\w+)\}/g

function prepare(endpoint: Endpoint, sent: Sent = {}) {
  const [method = '', template = ''] = endpoint.split(/ |\?/)
  const given = sent as Record<string, string | number>
  const values = [...template.matchAll(pathValue)].map(([, colon, braces]) => given[colon ?? braces ?? '']!)
  const fixed = template.split(/:\w+|\{\w+\}/) as string[] & { raw: string[] }
  fixed.raw = fixed
  const { query = {}, body, headers, workspaceSlug, signal, readOnly, label = `${method} ${template}` } = sent
  return {
    target: path(fixed, ...values) + (queryString(query) || (endpoint.endsWith('?') ? '?' : '')),
    options: {
      method,
      ...(body !== undefined && { body: body instanceof FormData ? body : JSON.stringify(body) }),
      headers: { ...workspaceHeader(workspaceSlug), ...headers },
      ...(signal && { signal }),
      ...(readOnly && { readOnly }),
    },
    label,
  }
}

/** The three ways in which nearly every method talks to the server. */
export function callsOf(http: Http) {
  /** Sends, and answers with headers and unread body, for answers that are no JSON. */
  async function open<To extends Endpoint>(endpoint: To, ...[sent]: SentTo<To>): Promise<Response> {
    const { target, options } = prepare(endpoint, sent)
    const json = typeof options.body === 'string' && { extraHeaders: { 'Content-Type': 'application/json' } }
    return http.fetchRaw(target, { ...options, ...json })
  }

  /** Sends, and reads the answer. */
  async function read<To extends Endpoint, Value>(
    endpoint: To,
    answer: Answer<Value>,
    ...[sent]: SentTo<To>
  ): Promise<Value> {
    const { target, options, label } = prepare(endpoint, sent)
    return answer(await http.fetch(target, options), label)
  }

  /** Sends, where a 2xx says everything. */
  async function send<To extends Endpoint>(endpoint: To, ...sent: SentTo<To>): Promise<void> {
    const response = await open(endpoint, ...sent)
    // Its body must be read to the end before the connection serves another request. What it says can't turn success into failure.
    response.text().catch(() => {})
  }

  return { open, read, send }
}

/** An unusable answer reads as `instead`: an empty list or page, so that its screen stays, or what the request asked for. */
export const orElse =
  <Schema extends z.ZodType>(schema: Schema, instead: z.input<Schema>): Answer<z.output<Schema>> =>
  (data, endpoint) =>
    (parseWithFallback(data, schema, null, { endpoint }) ?? schema.parse(instead)) as z.output<Schema>

/** An unusable answer fails the call. The error is a plain one, since callers take an ApiError for the server's own refusal. */
export const orFail =
  <Schema extends z.ZodType>(schema: Schema, message: string): Answer<NonNullable<z.output<Schema>>> =>
  (data, endpoint) => {
    const value = parseWithFallback(data, schema, null, { endpoint })
    if (value === null || value === undefined) throw new Error(message)
    return value as NonNullable<z.output<Schema>>
  }

/** For a write that has succeeded, whatever its answer says: undefined tells the caller to read the record again. */
export const orUnknown =
  <Schema extends z.ZodType>(schema: Schema): Answer<z.output<Schema> | undefined> =>
  (data, endpoint) =>
    data === undefined || data === null
      ? undefined
      : (parseWithFallback(data, schema, undefined, { endpoint }) as z.output<Schema> | undefined)

export const asItIs =
  <Value>(): Answer<Value> =>
  (data) =>
    data as Value

/** Servers from before an endpoint answer 404 for it: they have nothing of the kind, which is no failure. */
export async function orIfMissing<Value>(answer: Promise<Value>, instead: Value, statuses = [404]): Promise<Value> {
  try {
    return await answer
  } catch (error) {
    if (statuses.includes((error as { status?: number } | undefined)?.status ?? 0)) return instead
    throw error
  }
}

/** Without the values that say nothing: undefined, null, false, 0 and the empty text. */
export const onlySet = <Values extends object>(values: Values) =>
  Object.fromEntries(Object.entries(values).filter(([, value]) => Boolean(value))) as {
    [Key in keyof Values]?: NonNullable<Values[Key]>
  }

/** A file goes past the JSON transport: with the client's own headers alone, and never twice. Failed answers are answered too. */
export async function postForm(http: Http, to: string, form: FormData, signal?: AbortSignal): Promise<Response> {
  const credential = http.getToken()
  const response = await fetch(http.getBaseUrl() + to, {
    method: 'POST',
    headers: http.authHeaders(),
    credentials: 'include',
    body: form,
    ...(signal && { signal }),
  })
  if (response.status === 401) http.handleUnauthorized(credential)
  return response
}

/** The parsed body of an answer that came past the JSON transport, or nothing when it is no JSON. */
export const bodyOf = (response: Response): Promise<unknown> => response.json().catch(() => undefined)
