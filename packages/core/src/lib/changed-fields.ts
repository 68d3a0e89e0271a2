import { isSameValue } from './is-same-value.ts'

/** The fields of an edited record that differ from the saved one. A request with only these leaves others' changes alone. */
export const changedFields = <T extends object>(saved: { readonly [K in keyof T]?: unknown }, edited: T): Partial<T> =>
  Object.fromEntries(
    Object.entries(edited).filter(([field, value]) => !isSameValue(value, saved[field as keyof T])),
  ) as Partial<T>
