import type { QueryClient } from '@tanstack/react-query'
import { omit } from '../../lib/omit.ts'
import type { Issue } from '../../types/issue.ts'
import { issuePropertiesMutationKey } from '../keys.ts'

export interface IssuePropertyWrite {
  issueId: string
  propertyId: string
  /** Absent if the value should be cleared. */
  value?: unknown
}

type Properties = NonNullable<Issue['properties']>

/**
 * Applies running writes of an issue's properties to data from the server, which doesn't include them yet. Otherwise
 * the next change would be based on an old list. `settled` is the write that the server has just answered, and is
 * skipped.
 */
export function withWaitingPropertyWrites(
  cache: QueryClient,
  ws: string,
  issueId: string,
  properties: Properties,
  settled?: IssuePropertyWrite,
): Properties {
  let next = properties
  const mutationKey = issuePropertiesMutationKey(ws)
  for (const { state } of cache.getMutationCache().findAll({ mutationKey, status: 'pending' })) {
    const write = state.variables as IssuePropertyWrite
    if (write === settled || write.issueId !== issueId) continue
    next = 'value' in write ? { ...next, [write.propertyId]: write.value } : omit(next, [write.propertyId])
  }
  return next
}
