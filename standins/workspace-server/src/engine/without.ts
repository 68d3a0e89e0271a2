/** `Omit` forgets all named fields of a record that may have others as well. */
export type Without<T, K> = { [Field in keyof T as Field extends K ? never : Field]: T[Field] }

/** A copy that lacks these fields. */
export function without<T extends object, K extends keyof T>(record: T, ...fields: K[]): Without<T, K> {
  const copy = { ...record }
  for (const field of fields) delete copy[field]
  return copy
}
