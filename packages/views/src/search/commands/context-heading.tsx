import type { ReactNode } from 'react'

interface ContextHeadingProps {
  label: string
  subject?: string
  detail?: string
  icon?: ReactNode
}

/** Heading that names the object to which the commands below it apply. */
export const ContextHeading = ({ label, subject, detail, icon }: ContextHeadingProps) => (
  <>
    <span className="flex-none">{label}</span>
    {(subject || detail) && <span aria-hidden>·</span>}
    {icon}
    {subject && <span className="max-w-2/3 flex-none truncate font-semibold text-foreground">{subject}</span>}
    {detail && <span className="min-w-0 truncate font-normal">{detail}</span>}
  </>
)
