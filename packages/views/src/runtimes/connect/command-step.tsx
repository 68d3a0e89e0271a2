import type { ReactNode } from 'react'

interface CommandStepProps {
  n: number
  label: string
  /** The command to copy. */
  children: ReactNode
}

/** One numbered step of the instructions that connect a machine. */
export const CommandStep = ({ n, label, children }: CommandStepProps) => (
  <section className="flex flex-col gap-2">
    <h3 className="text-label">{`${n}. ${label}`}</h3>
    {children}
  </section>
)
