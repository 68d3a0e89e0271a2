import type { ReactNode } from 'react'
import { SETTINGS_ANCHOR_ATTR } from '../settings/blocks/settings-anchor.ts'

interface HostRowProps {
  icon: ReactNode
  title: ReactNode
  /** The connection status, shown after the title. */
  status?: ReactNode
  description?: ReactNode
  anchor?: string
  /** Buttons or switches at the end of the row. */
  children?: ReactNode
}

/** A row for a code host or a repository in a settings card. */
export const HostRow = ({ icon, title, status, description, anchor, children }: HostRowProps) => (
  <div
    {...{ [SETTINGS_ANCHOR_ATTR]: anchor }}
    className="flex min-h-14 scroll-mt-4 items-center gap-3 py-2.5 pr-3 pl-4 transition-[background-color] duration-700 data-[flash=true]:bg-surface-selected"
  >
    <span aria-hidden className="flex w-4 flex-none justify-center text-muted-foreground [&>svg]:size-4">
      {icon}
    </span>
    <div className="min-w-0 flex-1">
      <div className="flex min-w-0 items-center gap-2.5">
        <span className="min-w-0 truncate font-medium">{title}</span>
        {status}
      </div>
      {description && <div className="mt-0.5 text-caption text-pretty text-muted-foreground">{description}</div>}
    </div>
    {children && <div className="flex flex-none items-center gap-1.5">{children}</div>}
  </div>
)
