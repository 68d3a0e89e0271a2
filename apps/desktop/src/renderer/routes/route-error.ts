export interface NormalizedError {
  name: string
  message: string
  stack?: string
}

const UNKNOWN = 'Unknown route error'

/** Whatever a screen threw, as text. */
function safeJson(value: unknown): string {
  try {
    return JSON.stringify(value) ?? String(value)
  } catch {
    return String(value) // it refers to itself, or its own conversion fails
  }
}

export function normalizeError(error: unknown): NormalizedError {
  if (error instanceof Error) {
    const { name, message, stack } = error
    return { name: name || 'Error', message: message || UNKNOWN, ...(stack !== undefined && { stack }) }
  }
  if (typeof error === 'string') return { name: 'Error', message: error }
  return { name: 'Error', message: UNKNOWN, stack: safeJson(error) }
}

/** Nothing for an error that says nothing: the page has words of its own for it. */
export const knownMessage = ({ message }: NormalizedError): string | undefined =>
  message === UNKNOWN ? undefined : message

/** What a report of the error carries along. */
export const createRouteErrorFeedbackContext = (error: unknown, trigger: string) => ({
  kind: 'desktop_route_error',
  trigger,
  error: normalizeError(error),
})
