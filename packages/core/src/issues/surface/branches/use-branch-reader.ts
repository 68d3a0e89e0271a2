import { useQueryClient } from '@tanstack/react-query'
import { useLayoutEffect, useState, useSyncExternalStore } from 'react'
import { BranchReader, type BranchPlan, type BranchSnapshot } from './branch-reader.ts'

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
