import { isRecord } from '../lib/is-record.ts'
import { ApiError } from './api-error.ts'

/** The error code in the response of a failed request, if it has one. */
export function errorCode(error: unknown): string | undefined {
  const body = error instanceof ApiError ? error.body : undefined
  return isRecord(body) && typeof body['code'] === 'string' ? body['code'] : undefined
}
