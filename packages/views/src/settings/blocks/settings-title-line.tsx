import type { ReactNode } from 'react'

interface SettingsTitleLineProps {
  title: ReactNode
  meta?: ReactNode
  actions?: ReactNode
}

export const SettingsTitleLine = ({ title, meta, actions }: SettingsTitleLineProps) => (
  <header className="flex min-h-8 flex-wrap items-center gap-x-3 gap-y-2">
    <h2 className="flex max-w-full min-w-0 items-center gap-2 text-title-lg">{title}</h2>
    {meta}
    {/* A ghost button has invisible padding. The negative margin aligns its text with the right edge. */}
    <div className="ml-auto flex flex-wrap items-center justify-end gap-2 empty:hidden has-[[data-variant=ghost]:last-child]:-mr-[9px]">
      {actions}
    </div>
  </header>
)
