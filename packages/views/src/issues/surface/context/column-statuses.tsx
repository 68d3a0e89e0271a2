import { createContext, use, type ReactNode } from 'react'

const none: readonly string[] = []
const ColumnStatusesContext = createContext(none)

interface ColumnStatusesProviderProps {
  /** The keys of the statuses, in the order of the project's workflow. */
  statuses: readonly string[]
  children: ReactNode
}

export const ColumnStatusesProvider = ({ statuses, children }: ColumnStatusesProviderProps) => (
  <ColumnStatusesContext value={statuses}>{children}</ColumnStatusesContext>
)

/** Returns every status that can have a column on the surrounding page, including hidden ones. */
export const useColumnStatuses = (): readonly string[] => use(ColumnStatusesContext)
