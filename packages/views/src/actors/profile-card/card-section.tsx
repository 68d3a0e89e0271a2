import type { ReactNode } from 'react'
import { AppLink } from '../../navigation/app-link.tsx'

interface CardSectionProps {
  heading: ReactNode
  /** A text below the list, such as the number of hidden entries. */
  more?: ReactNode
  children: ReactNode
}

/** A section of a card with a short list of links to other actors. */
export const CardSection = ({ heading, more, children }: CardSectionProps) => (
  <section className="flex flex-col">
    <h4 className="mb-1 text-caption text-muted-foreground tabular-nums">{heading}</h4>
    {children}
    {more && <p className="mt-1 text-caption text-muted-foreground">{more}</p>}
  </section>
)

interface CardActorLinkProps {
  href: string
  avatar: ReactNode
  name: string
  description?: string
  children?: ReactNode
}

export const CardActorLink = ({ href, avatar, name, description, children }: CardActorLinkProps) => (
  <AppLink
    href={href}
    className="group/line -mx-1.5 flex min-h-8 items-center gap-2 rounded-sm px-1.5 py-1 hover:bg-surface-hover"
  >
    {avatar}
    <span className="flex min-w-0 flex-1 flex-col">
      <span className="truncate">{name}</span>
      {description && <span className="truncate text-caption text-muted-foreground">{description}</span>}
    </span>
    {children}
  </AppLink>
)
