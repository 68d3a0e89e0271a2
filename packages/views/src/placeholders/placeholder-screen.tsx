import { useT } from '@quorvel/core/lib/use-t.ts'
import { Empty, EmptyDescription, EmptyMedia, EmptyTitle } from '@quorvel/ui/components/empty.tsx'
import type { LucideIcon } from 'lucide-react'

interface PlaceholderScreenProps {
  icon: LucideIcon
  title: string
}

/** Stands where a screen, a dialog or a settings tab is still to come. */
export function PlaceholderScreen({ icon: Icon, title }: PlaceholderScreenProps) {
  const { t } = useT('common')
  return (
    <Empty className="h-full">
      <EmptyMedia>
        <Icon strokeWidth={1.35} />
      </EmptyMedia>
      <EmptyTitle>{title}</EmptyTitle>
      <EmptyDescription>{t(($) => $.placeholder.description)}</EmptyDescription>
    </Empty>
  )
}
