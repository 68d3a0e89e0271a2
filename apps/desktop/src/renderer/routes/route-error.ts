export interface NormalizedError {
  name: string
  message: string
  stack?: string
}

const UNKNOWN = 'Unknown route error'

/** Converts any thrown value to text. */
function safeJson(value: unknown): string {
  try {
    return JSON.stringify(value) ?? String(value)
  } catch {
    return String(value) // circular value, or its toJSON threw an error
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

/** Returns undefined for an error without a message, so that the page can show a translated text instead. */
export const knownMessage = ({ message }: NormalizedError): string | undefined =>
  message === UNKNOWN ? undefined : message

/** The context that is attached to a feedback report about the error. */
export const createRouteErrorFeedbackContext = (error: unknown, trigger: string) => ({
  kind: 'desktop_route_error',
  trigger,
  error: normalizeError(error),
})
