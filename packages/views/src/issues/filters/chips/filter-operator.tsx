import { useT } from '@quorvel/core/lib/use-t.ts'

/** Says whether a filter takes its values or leaves them out. "Is not" is a filled tag, so that nobody reads past it. */
export function FilterOperator({ negated }: { negated: boolean }) {
  const { t } = useT('issues')
  if (!negated) return <span className="flex-none text-muted-foreground">{t(($) => $.filters.operator_is)}</span>
  return (
    <span className="flex-none rounded-xs bg-foreground px-1 text-micro text-background">
      {t(($) => $.filters.operator_is_not)}
    </span>
  )
}
