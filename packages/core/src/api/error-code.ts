import { isRecord } from '../lib/is-record.ts'
import { ApiError } from './api-error.ts'

/** What the server calls a refusal, when it gives it a name. */
export function errorCode(error: unknown): string | undefined {
  const body = error instanceof ApiError ? error.body : undefined
  return isRecord(body) && typeof body['code'] === 'string' ? body['code'] : undefined
}
