import type { ReactNode } from 'react'

/** Explanatory text in a menu. */
export const MenuNote = ({ children }: { children: ReactNode }) => (
  <p className="max-w-64 px-2 py-1.5 text-caption text-pretty text-muted-foreground">{children}</p>
)
