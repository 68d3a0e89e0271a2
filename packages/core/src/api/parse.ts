import type { ZodType } from 'zod'
import { noopLogger, type Logger } from '../logger.ts'
import { maskSecrets } from './mask-secrets.ts'

let schemaLogger = noopLogger

/** Where answers that don't fit their schema are reported. */
export function setSchemaLogger(logger: Logger): void {
  schemaLogger = logger
}

/**
 * The answer as its schema reads it, or the fallback with one warning. Never throws, so that a server of another version
 * leaves a screen with less on it rather than without it.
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
