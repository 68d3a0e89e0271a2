import type { SkillOrigin } from '@quorvel/core/api/endpoints/skills.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { originSourceUrl } from '@quorvel/core/skills/skill-origin.ts'
import { DeferredTooltip } from '@quorvel/ui/components/deferred-tooltip.tsx'
import { TruncatedTooltip } from '@quorvel/ui/components/truncated-tooltip.tsx'
import { Download, HardDrive, Pencil, type LucideIcon } from 'lucide-react'
import { useCallback } from 'react'
import { rowLinkInteractiveProps } from '../layout/collection-list/row-link-interactive.ts'

const icons: Readonly<Record<string, LucideIcon>> = { manual: Pencil, runtime_local: HardDrive }

export function OriginIcon({ type, className }: { type: string; className?: string }) {
  const Icon = icons[type] ?? Download
  return <Icon size={14} aria-hidden className={cn('flex-none text-muted-foreground', className)} />
}

/** Returns a function that names the type of source, without the machine or URL. */
export function useOriginTypeLabel(): (type: string) => string {
  const { t } = useT('skills')
  return useCallback(
    (type) => {
      switch (type) {
        case 'clawhub':
        case 'skills_sh':
        case 'github':
        case 'skillhub':
          return t(($) => $.table[`source_${type}`])
        case 'runtime_local':
          return t(($) => $.table.source_runtime_unknown)
        default:
          return t(($) => $.table.source_manual)
      }
    },
    [t],
  )
}

/** Shows where a skill came from, with a link if the source has a URL. */
export function OriginText({ origin, label }: { origin: SkillOrigin; label: string }) {
  const address = originSourceUrl(origin)
  if (!address)
    return (
      <TruncatedTooltip content={label}>
        <span className="truncate">{label}</span>
      </TruncatedTooltip>
    )
  return (
    <DeferredTooltip
      content={address}
      openOnFocus
      contentClassName="wrap-anywhere"
      trigger={
        <a
          href={address}
          target="_blank"
          rel="noopener noreferrer"
          className="truncate rounded-xs underline-offset-3 hover:underline"
          {...rowLinkInteractiveProps}
        >
          {label}
        </a>
      }
    />
  )
}
