import type { ReactNode } from 'react'

interface StepHeadingProps {
  title: ReactNode
  description?: ReactNode
}

/** A live region, because moving to the next step replaces only the content and not the page. */
export const StepHeading = ({ title, description }: StepHeadingProps) => (
  <header aria-live="polite" className="mb-8">
    <h1 className="text-display-sm text-balance">{title}</h1>
    {description && <p className="mt-2 text-body text-muted-foreground">{description}</p>}
  </header>
)

interface StepFooterProps {
  hint?: ReactNode
  children: ReactNode
}

/** Stays at the bottom of the column, however short the step is. */
export const StepFooter = ({ hint, children }: StepFooterProps) => (
  <footer className="mt-auto flex flex-col gap-2 pt-8 [&>[data-slot=button]]:w-full">
    <p aria-live="polite" className="min-h-4 text-center text-caption text-muted-foreground">
      {hint}
    </p>
    {children}
  </footer>
)
