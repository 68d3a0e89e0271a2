import { createContext } from 'react'

/** Runs that started while the timeline was open. */
export const NewRunIdsContext = createContext<ReadonlySet<string>>(new Set())
