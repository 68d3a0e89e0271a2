/*
 * Renders a small heading, with the optional icon in front of the title, above whatever content
 * the caller nests inside the part.
 */
import type { ReactNode } from 'react'

interface PluginCardPartProps {
  title: string
  icon?: ReactNode
  children: ReactNode
}

/** One titled part of a plugin's card. */
export const PluginCardPart = ({ title, icon, children }: PluginCardPartProps) => (
  <section>
    <h5 className="mb-1.5 flex items-center gap-1.5 text-caption text-muted-foreground [&>svg]:size-3.5">
      {icon}
      {title}
    </h5>
    {children}
  </section>
)
