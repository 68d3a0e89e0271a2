import type { ReactNode } from 'react'

interface CommandStepProps {
  n: number
  label: string
  /** The shell command, shown with a copy button. */
  children: ReactNode
}

/** A numbered step of the instructions for connecting a machine. */
export const CommandStep = ({ n, label, children }: CommandStepProps) => (
  <section className="flex flex-col gap-2">
    <h3 className="text-label">{`${n}. ${label}`}</h3>
    {children}
  </section>
)
