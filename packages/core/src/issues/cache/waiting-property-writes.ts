import type { QueryClient } from '@tanstack/react-query'
import { omit } from '../../lib/omit.ts'
import type { Issue } from '../../types/issue.ts'
import { issuePropertiesMutationKey } from '../keys.ts'

export interface IssuePropertyWrite {
  issueId: string
  propertyId: string
  /** Absent when the value is to be cleared. */
  value?: unknown
}

type Properties = NonNullable<Issue['properties']>

/**
 * Applies the writes of an issue's properties that are still under way to properties from the server, which don't know of them yet. Without
 * this, the next change of a list would build on an old one. `settled` is left out.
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
