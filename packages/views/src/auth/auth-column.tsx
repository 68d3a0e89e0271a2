import type { ReactNode } from 'react'

interface AuthColumnProps {
  children: ReactNode
  /** Shown at the bottom of the page. It can grow considerably before it moves the column. */
  foot?: ReactNode
}

/**
 * The narrow column on the pages for signing in. It has a minimum height, so that its content doesn't move between
 * steps.
 */
export const AuthColumn = ({ children, foot }: AuthColumnProps) => (
  <div className="grid min-h-0 flex-1 grid-cols-[minmax(0,1fr)] grid-rows-[1fr_auto_1fr] justify-items-center overflow-y-auto px-6">
    <main className="row-start-2 min-h-118 w-full max-w-86 pb-4">{children}</main>
    <footer className="row-start-3 w-full max-w-86 self-end pb-5">{foot}</footer>
  </div>
)

interface AuthHeadingProps {
  logo: ReactNode
  title: string
  children: ReactNode
}

export const AuthHeading = ({ logo, title, children }: AuthHeadingProps) => (
  <>
    {logo}
    <h1 className="mt-6 text-display-sm text-balance">{title}</h1>
    <p className="mt-1.5 text-body text-pretty wrap-anywhere text-muted-foreground">{children}</p>
  </>
)
