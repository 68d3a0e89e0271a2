import { useState, type ReactNode } from 'react'

/** Keeps the last value while a popup closes, so that its content doesn't change during the fade. Pass a value with a stable identity. */
export function useLastWhileOpen<Value>(open: boolean, value: Value): Value {
  const [last, setLast] = useState(value)
  if (open && last !== value) setLast(value)
  return open ? value : last
}

export const LastWhileOpen = ({ open, children }: { open: boolean; children: ReactNode }) =>
  useLastWhileOpen(open, children)
