import { useT } from '@quorvel/core/lib/use-t.ts'
import { Empty, EmptyActions, EmptyDescription, EmptyMedia, EmptyTitle } from '@quorvel/ui/components/empty.tsx'
import type { LucideIcon } from 'lucide-react'
import type { ReactNode } from 'react'

interface PlaceholderScreenProps {
  icon: LucideIcon
  title: string
  /** What can be done here already. */
  children?: ReactNode
}

/** Stands where a screen, a dialog or a settings tab is still to come. */
export function PlaceholderScreen({ icon: Icon, title, children }: PlaceholderScreenProps) {
  const { t } = useT('common')
  return (
    <Empty className="h-full">
      <EmptyMedia>
        <Icon strokeWidth={1.35} />
      </EmptyMedia>
      <EmptyTitle>{title}</EmptyTitle>
      <EmptyDescription>{t(($) => $.placeholder.description)}</EmptyDescription>
      {children && <EmptyActions>{children}</EmptyActions>}
    </Empty>
  )
}
