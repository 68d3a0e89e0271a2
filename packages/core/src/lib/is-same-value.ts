import { isRecord } from './is-record.ts'

/** Whether two plain values have the same content. A field that is undefined counts as missing. */
export function isSameValue(one: unknown, other: unknown): boolean {
  if (Object.is(one, other)) return true
  if (Array.isArray(one))
    return (
      Array.isArray(other) &&
      one.length === other.length &&
      one.every((entry, index) => isSameValue(entry, other[index]))
    )
  if (!isRecord(one) || !isRecord(other)) return false
  return Object.keys({ ...one, ...other }).every((name) => isSameValue(one[name], other[name]))
}
