import { isRecord } from '@quorvel/core/lib/is-record.ts'

/** A part of a stored value whose shape nobody vouches for. */
export type StoredRecord = Record<string, unknown>

/** The records of a list. Anything else in it is left out, so that one broken entry costs only itself. */
export const recordsIn = (value: unknown): StoredRecord[] => (Array.isArray(value) ? value.filter(isRecord) : [])
