import { isRecord, recordOf } from './is-record.ts'

export interface Visit {
  id: string
  /** Milliseconds since the epoch. */
  visitedAt: number
}

const MOST_KEPT = 20

/** Adds a visit at the front and removes an earlier one of the same item. */
export const addVisit = <V extends Visit>(
  held: readonly V[],
  visit: V,
  isSame: (one: V, other: V) => boolean,
): readonly V[] => [visit, ...held.filter((other) => !isSame(other, visit))].slice(0, MOST_KEPT)

const isVisit = (value: unknown): boolean =>
  isRecord(value) && typeof value['id'] === 'string' && typeof value['visitedAt'] === 'number'

/** Parses stored visits by workspace, and skips invalid entries. */
export const readVisits = <V extends Visit>(
  stored: unknown,
  isValid: (value: V) => boolean = () => true,
): Partial<Record<string, readonly V[]>> =>
  Object.fromEntries(
    Object.entries(recordOf(stored)).map(([ws, visits]) => [
      ws,
      (Array.isArray(visits) ? (visits as V[]) : [])
        .filter((visit) => isVisit(visit) && isValid(visit))
        .slice(0, MOST_KEPT),
    ]),
  )
