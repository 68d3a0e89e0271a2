import type { ReactNode } from 'react'

interface PanelHeaderProps {
  title: ReactNode
  /** The heading level. Pages that own their column use `h1`. */
  as?: 'h1' | 'h2'
  leading?: ReactNode
  /** Content right after the title. */
  meta?: ReactNode
  /** Content at the right end. */
  children?: ReactNode
}

/** The header of a left column. Shared, so that the title has the same position everywhere. */
export function PanelHeader({ title, as: Heading = 'h2', leading, meta, children }: PanelHeaderProps) {
  const isText = typeof title === 'string'
  return (
    <div data-slot="panel-header" className="flex h-12 flex-none items-center gap-1 pr-2.5 pl-5">
      {leading}
      <div className="flex min-w-0 flex-1 items-center gap-2">
        <Heading className={isText ? 'truncate text-title-sm' : 'flex min-w-0 items-center text-title-sm'}>
          {title}
        </Heading>
        {meta}
      </div>
      {children}
    </div>
  )
}
