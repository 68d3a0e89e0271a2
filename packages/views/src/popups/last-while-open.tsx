import { useState, type ReactNode } from 'react'

/** What closes keeps what it showed, so that nothing jumps while it fades. Give it a value that stays the same between renders. */
export function useLastWhileOpen<Value>(open: boolean, value: Value): Value {
  const [last, setLast] = useState(value)
  if (open && last !== value) setLast(value)
  return open ? value : last
}

export const LastWhileOpen = ({ open, children }: { open: boolean; children: ReactNode }) =>
  useLastWhileOpen(open, children)
