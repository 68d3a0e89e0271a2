import { Spinner } from '@quorvel/ui/components/spinner.tsx'
import { Server } from 'lucide-react'
import type { ReactNode } from 'react'
import { SettingsSection } from '../../settings/blocks/settings-section.tsx'

export interface CapabilitySectionProps {
  title: string
  description?: string
  /** An element at the end of the title row, such as a button. */
  action?: ReactNode
  children: ReactNode
}

/** A section with capabilities from one source, such as the workspace or the runtime. */
export const CapabilitySection = ({ title, description, action, children }: CapabilitySectionProps) => (
  <SettingsSection title={title} description={description} action={action}>
    <div className="mt-2.5">{children}</div>
  </SettingsSection>
)

interface RuntimeNoticeProps {
  text: string
  loading?: boolean
  /** An element at the end, such as a button to try again. */
  action?: ReactNode
}

/** Shown instead of a list that is empty, loading or unavailable. */
export const RuntimeNotice = ({ text, loading = false, action }: RuntimeNoticeProps) => (
  <div
    role="status"
    className="flex min-h-13 items-center gap-3 rounded-card border border-dashed border-input py-2 pr-2 pl-3.5 text-label font-normal text-muted-foreground"
  >
    {loading ? <Spinner /> : <Server size={16} aria-hidden className="flex-none text-faint-foreground" />}
    <span className="min-w-0 flex-1 text-pretty">{text}</span>
    {action}
  </div>
)
