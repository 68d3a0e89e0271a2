import { isSameValue } from './is-same-value.ts'

/** Returns only the edited fields of a record, so that a request doesn't overwrite what others have changed. */
export const changedFields = <T extends object>(saved: { readonly [K in keyof T]?: unknown }, edited: T): Partial<T> =>
  Object.fromEntries(
    Object.entries(edited).filter(([field, value]) => !isSameValue(value, saved[field as keyof T])),
  ) as Partial<T>
