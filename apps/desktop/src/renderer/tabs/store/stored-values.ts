import { isRecord } from '@quorvel/core/lib/is-record.ts'

/** An object from storage that has not been validated. */
export type StoredRecord = Record<string, unknown>

/** Returns the objects in a list and drops everything else, so that one invalid entry doesn't invalidate the list. */
export const recordsIn = (value: unknown): StoredRecord[] => (Array.isArray(value) ? value.filter(isRecord) : [])
