import { createContext, use, type ReactNode } from 'react'

const none: readonly string[] = []
const ColumnStatusesContext = createContext(none)

interface ColumnStatusesProviderProps {
  /** In the order in which the project's workflow arranges them. */
  statuses: readonly string[]
  children: ReactNode
}

export const ColumnStatusesProvider = ({ statuses, children }: ColumnStatusesProviderProps) => (
  <ColumnStatusesContext value={statuses}>{children}</ColumnStatusesContext>
)

/** Every status that can have a column on the surrounding page, hidden ones too. */
export const useColumnStatuses = (): readonly string[] => use(ColumnStatusesContext)
