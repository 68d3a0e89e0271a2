import { useQueryClient } from '@tanstack/react-query'
import { useLayoutEffect, useState, useSyncExternalStore } from 'react'
import type { BranchPlan } from './branch-pages.ts'
import { BranchReader } from './branch-reader.ts'
import type { BranchSnapshot } from './shown-branches.ts'

/** Loads the branches of a plan. Pass null to load nothing. */
export function useBranchReader(plan: BranchPlan | null): { reader: BranchReader; branches: BranchSnapshot } {
  const client = useQueryClient()
  const [reader] = useState(() => {
    const made = new BranchReader(client)
    made.follow(plan) // cached data is available in the first render
    return made
  })
  useLayoutEffect(() => reader.follow(plan), [reader, plan])
  return { reader, branches: useSyncExternalStore(reader.subscribe, reader.getSnapshot) }
}
