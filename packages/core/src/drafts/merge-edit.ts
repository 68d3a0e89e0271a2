import { isRecord } from '../lib/is-record.ts'
import { isSameValue } from '../lib/is-same-value.ts'

/** The fields of a record, or the entries of a list by id. Undefined for a single value. */
function partsOf(value: unknown): Map<unknown, unknown> | undefined {
  if (Array.isArray(value)) {
    const entries = new Map(value.map((entry: unknown) => [isRecord(entry) ? entry['id'] : undefined, entry]))
    return entries.has(undefined) || entries.size < value.length ? undefined : entries
  }
  if (!isRecord(value)) return undefined
  // A reference such as `{ type: 'agent', id: '1' }` must not get another one's id.
  const isReference = 'type' in value && 'id' in value && Object.keys(value).length === 2
  return isReference ? undefined : new Map(Object.entries(value))
}

/**
 * Applies a person's changes to a value that somebody else may have changed too. Records are merged by field, and lists
 * whose entries have ids by entry. All else is a single value: if both have changed it, `mine` is used.
 *
 * @param base The value when the person started to edit it.
 * @param mine The value with the person's changes.
 * @param theirs The value as it is saved now.
 */
export function mergeEdit<Value>(base: Value, mine: Value, theirs: Value): Value {
  if (isSameValue(theirs, base)) return mine
  if (isSameValue(mine, base)) return theirs
  const [before, own, others] = [base, mine, theirs].map(partsOf)
  if (!before || !own || !others) return mine
  const order = mergeEdit([...before.keys()], [...own.keys()], [...others.keys()])
  const merged = [...new Set([...order, ...own.keys(), ...others.keys()])]
    .map((name) => [name, mergeEdit(before.get(name), own.get(name), others.get(name))] as const)
    .filter(([, part]) => part !== undefined)
  return (Array.isArray(mine) ? merged.map(([, part]) => part) : Object.fromEntries(merged)) as Value
}

/** Like `mergeEdit`, for a list whose order has no meaning: keeps what each of the two has added and removed. */
export const mergeSet = <Entry>(base: readonly Entry[], mine: readonly Entry[], theirs: readonly Entry[]): Entry[] => [
  ...theirs.filter((entry) => mine.includes(entry) || !base.includes(entry)),
  ...mine.filter((entry) => !base.includes(entry) && !theirs.includes(entry)),
]
