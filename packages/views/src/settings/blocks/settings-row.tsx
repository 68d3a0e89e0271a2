import type { ReactNode } from 'react'

interface SettingsRowProps {
  label: ReactNode
  description?: ReactNode
  /** "start": the control stands beside the label of a long description. */
  align?: 'center' | 'start'
  /** The control. */
  children: ReactNode
}

/** One setting: what it is, and at the end the control that changes it. */
export const SettingsRow = ({ label, description, align = 'center', children }: SettingsRowProps) => (
  <div data-align={align} className="flex min-h-14 items-center gap-4 py-2.5 pr-3 pl-4 data-[align=start]:items-start">
    <div className="min-w-0 flex-1">
      <div className="text-body font-medium">{label}</div>
      {description && <div className="mt-0.5 text-caption text-pretty text-muted-foreground">{description}</div>}
    </div>
    <div className="flex max-w-[56%] flex-none items-center">{children}</div>
  </div>
)
