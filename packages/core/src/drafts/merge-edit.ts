import { isRecord } from '../lib/is-record.ts'
import { isSameValue } from '../lib/is-same-value.ts'

/** The entries of a list, or the fields of a record. */
type Parts = ReadonlyMap<string, unknown>

const fieldsOf = (record: object): Parts => new Map(Object.entries(record).filter(([, value]) => value !== undefined))

/** The fields that identify an entry of a list. Entries without any of them are identified by their content. */
const IDENTITIES = ['id', 'key', 'user_id', 'status_key']

function entriesOf(list: readonly unknown[]): Parts {
  const entries = new Map<string, unknown>()
  for (const entry of list) {
    const fields = isRecord(entry) ? entry : {}
    const name = IDENTITIES.find((field) => typeof fields[field] === 'string' && fields[field] !== '')
    const identity = name ? `${name}:${String(fields[name])}` : JSON.stringify(entry)
    // Repeated entries, such as arguments of a command, are counted.
    let count = 1
    while (entries.has(`${count}:${identity}`)) count += 1
    entries.set(`${count}:${identity}`, entry)
  }
  return entries
}

/** The names of all parts, in the order of `first`. A part that only `second` has follows its left neighbour there. */
function allNames(first: Parts, second: Parts): string[] {
  const names = [...first.keys()]
  let previous: string | undefined
  for (const name of second.keys()) {
    if (!first.has(name)) names.splice(previous === undefined ? 0 : names.indexOf(previous) + 1, 0, name)
    previous = name
  }
  return names
}

function mergeParts(base: Parts, mine: Parts, theirs: Parts): [string, unknown][] {
  const commonNames = (one: Parts, other: Parts) => [...one.keys()].filter((name) => other.has(name))
  const isReordered = !isSameValue(commonNames(base, mine), commonNames(mine, base))
  return (isReordered ? allNames(mine, theirs) : allNames(theirs, mine)).flatMap((name): [string, unknown][] => {
    if (mine.has(name) && theirs.has(name)) return [[name, mergeEdit(base.get(name), mine.get(name), theirs.get(name))]]
    // Either one of the two has removed the part, or the other one has added it.
    const left = (mine.has(name) ? mine : theirs).get(name)
    const isRemoved = base.has(name) && isSameValue(left, base.get(name))
    return isRemoved ? [] : [[name, left]]
  })
}

/** Whether the records are different things. `{ type: 'agent', id: '1' }`, for example, must not get another's id. */
const areDifferentThings = (records: readonly Record<string, unknown>[]): boolean =>
  ['type', 'id'].some((name) => records.some((record) => record[name] !== records[0]![name]))

/**
 * Applies a person's changes to a value that somebody else may have changed too. All three are plain data, as in JSON.
 *
 * - Records are merged by field, and lists by entry.
 * - If both have changed the same text or number, `mine` is used.
 * - If one has removed a part and the other has changed it, the changed part is kept.
 *
 * @param base The value when the person started to edit it.
 * @param mine The value with the person's changes.
 * @param theirs The value as it is saved now.
 */
export function mergeEdit<Value>(base: Value, mine: Value, theirs: Value): Value {
  if (isSameValue(theirs, base)) return mine
  if (isSameValue(mine, base) || isSameValue(mine, theirs)) return theirs
  const versions: readonly unknown[] = [base, mine, theirs]
  if (versions.every(Array.isArray)) {
    const [first, second, third] = versions.map(entriesOf)
    return mergeParts(first!, second!, third!).map(([, entry]) => entry) as Value
  }
  if (!versions.every(isRecord) || areDifferentThings(versions)) return mine
  const [first, second, third] = versions.map(fieldsOf)
  return Object.fromEntries(mergeParts(first!, second!, third!)) as Value
}
