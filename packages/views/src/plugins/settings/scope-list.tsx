import { useT } from '@quorvel/core/lib/use-t.ts'
import { Badge } from '@quorvel/ui/components/badge.tsx'
import { scopeDescription } from './plugin-texts.ts'

interface ScopeListProps {
  scopes: readonly string[]
  /** Permissions that an upgrade adds. */
  highlighted?: readonly string[]
}

/** Lists permissions with their raw names and a description. They are not grouped or summarised, since plugins are not reviewed by anybody. */
export function ScopeList({ scopes, highlighted = [] }: ScopeListProps) {
  const { t } = useT('settings')
  return (
    <ul className="flex flex-col gap-1.5">
      {scopes.map((scope) => (
        <li key={scope} className="flex flex-wrap items-baseline gap-x-3 gap-y-0.5 text-label font-normal">
          <code className="w-52 flex-none font-mono text-caption wrap-anywhere text-muted-foreground">{scope}</code>
          <span className="flex min-w-48 flex-1 items-baseline gap-2">
            <span className="min-w-0 text-pretty">{scopeDescription(scope, t)}</span>
            {highlighted.includes(scope) && <Badge variant="warning">{t(($) => $.plugins.consent.new_scope)}</Badge>}
          </span>
        </li>
      ))}
    </ul>
  )
}
