/**
 * Reads a record's value for a key from outside, such as a URL. Inherited properties like "constructor" count as
 * missing.
 */
export const ownValue = <Value>(record: Readonly<Record<string, Value>>, key: string): Value | undefined =>
  Object.hasOwn(record, key) ? record[key] : undefined
