import type { ParsedError } from './http.ts'

/** The error message and parsed body of a failed response. Uses the fallback if the server sent no message. */
export async function parseErrorBody(response: Response, fallback: string): Promise<ParsedError> {
  const body: unknown = await response.json().catch(() => undefined)
  return { message: errorText(body) ?? fallback, body }
}

export const parseErrorMessage = async (response: Response, fallback: string): Promise<string> =>
  (await parseErrorBody(response, fallback)).message

/** Servers and the proxies before them write `{error: "…"}`, `{message: "…"}` or `{error: {message: "…"}}`. */
function errorText(body: unknown): string | undefined {
  if (typeof body !== 'object' || body === null) return undefined
  const { error, message } = body as { error?: unknown; message?: unknown }
  return [error, message].find((text): text is string => typeof text === 'string' && text !== '') ?? errorText(error)
}

/** The wait that a `Retry-After` header asks for, written as seconds or as a date. */
export function parseRetryAfter(header: string | null, now = Date.now()): number | undefined {
  if (!header) return undefined
  const milliseconds = /^\s*\d+\s*$/.test(header) ? Number(header) * 1000 : Date.parse(header) - now
  return Number.isNaN(milliseconds) ? undefined : Math.max(0, milliseconds)
}
