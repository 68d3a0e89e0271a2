import type { QueryClient } from '@tanstack/react-query'
import type { Issue } from '../../types/issue.ts'

/** Remembers the highest revision that the server has told of an issue. */
export function noteRevision(_cache: QueryClient, _ws: string, _id: string, _revision?: number): void {
  throw new Error('Not built yet')
}

/** A copy from before something that the server has told since: a read that an event overtook. */
export function isOutdated(_cache: QueryClient, _ws: string, _issue: Issue): boolean {
  throw new Error('Not built yet')
}
