import type { ZodType } from 'zod'
import { noopLogger, type Logger } from '../logger.ts'
import { maskSecrets } from './mask-secrets.ts'

let schemaLogger = noopLogger

/** Sets the logger for responses that don't match their schema. */
export function setSchemaLogger(logger: Logger): void {
  schemaLogger = logger
}

/**
 * Parses a response with its schema. Returns the fallback and logs one warning if it doesn't match. Never throws, so
 * that a server of another version causes an incomplete screen instead of a broken one.
 */
export function parseWithFallback<Value>(
  data: unknown,
  schema: ZodType<Value>,
  fallback: NoInfer<Value>,
  about: { endpoint: string },
): Value
export function parseWithFallback<Value, Fallback>(
  data: unknown,
  schema: ZodType<Value>,
  fallback: Fallback,
  about: { endpoint: string },
): Value | Fallback
export function parseWithFallback(
  data: unknown,
  schema: ZodType,
  fallback: unknown,
  { endpoint }: { endpoint: string },
) {
  const parsed = schema.safeParse(data)
  if (parsed.success) return parsed.data
  schemaLogger.warn(`API response failed schema validation: ${endpoint}`, {
    endpoint,
    issues: parsed.error.issues,
    received: maskSecrets(data),
  })
  return fallback
}
