/** Unlike `Omit`, this keeps the known fields of a type with an index signature. */
export type Without<T, K> = { [Field in keyof T as Field extends K ? never : Field]: T[Field] }

/** Returns a copy without these fields. */
export function without<T extends object, K extends keyof T>(record: T, ...fields: K[]): Without<T, K> {
  const copy = { ...record }
  for (const field of fields) delete copy[field]
  return copy
}
