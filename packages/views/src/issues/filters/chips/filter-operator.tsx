import { useT } from '@quorvel/core/lib/use-t.ts'

/** Shows whether a filter includes or excludes its values. "Is not" has a background, so that it isn't overlooked. */
export function FilterOperator({ negated }: { negated: boolean }) {
  const { t } = useT('issues')
  if (!negated) return <span className="flex-none text-muted-foreground">{t(($) => $.filters.operator_is)}</span>
  return (
    <span className="flex-none rounded-xs bg-foreground px-1 text-micro text-background">
      {t(($) => $.filters.operator_is_not)}
    </span>
  )
}
