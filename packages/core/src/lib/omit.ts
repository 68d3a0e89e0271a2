/** A copy of the record without some of its fields. */
export const omit = <T extends object, K extends keyof T>(record: T, fields: readonly K[]): Omit<T, K> =>
  Object.fromEntries(Object.entries(record).filter(([field]) => !fields.includes(field as K))) as Omit<T, K>
