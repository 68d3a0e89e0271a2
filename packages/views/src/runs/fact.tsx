import type { ReactNode } from 'react'

/** A label and its value, within a list of two columns. */
export const Fact = ({ label, children }: { label: string; children: ReactNode }) => (
  <>
    <dt className="text-muted-foreground">{label}</dt>
    <dd className="wrap-anywhere">{children}</dd>
  </>
)
