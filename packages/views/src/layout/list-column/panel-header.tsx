import type { ReactNode } from 'react'

interface PanelHeaderProps {
  title: ReactNode
  /** Pages that own their column give its title the first level. */
  as?: 'h1' | 'h2'
  leading?: ReactNode
  /** Right after the title. */
  meta?: ReactNode
  /** At the end of the band. */
  children?: ReactNode
}

/** The band at the top of a left column: the name of the space stands at one place in all of them. */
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
