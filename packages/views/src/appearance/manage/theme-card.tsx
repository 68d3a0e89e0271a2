/*
 * Holds the layout that the local and the store cards share, with the badge and buttons they put
 * into it. ThemeCard only arranges what it is given. UseButton writes the choice to the appearance
 * store by itself, while RemoveButton leaves the removal to its caller.
 */
import { useAppearanceStore } from '@quorvel/core/appearance/preferences/appearance-store.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Badge } from '@quorvel/ui/components/badge.tsx'
import { Button } from '@quorvel/ui/components/button.tsx'
import type { ReactNode } from 'react'

interface ThemeCardProps {
  preview: ReactNode
  name: string
  version?: string
  badge?: ReactNode
  /** An element at the end of the first line. */
  trailing?: ReactNode
  subtitle: string
  description?: string
  actions: ReactNode
}

/**
 * The preview box is `relative`, so a preview can place controls over itself, as the store card
 * does with its mode switch. The full height and the `mt-auto` on the actions keep the buttons at
 * the bottom when a card has no description.
 */
export const ThemeCard = ({
  preview,
  name,
  version,
  badge,
  trailing,
  subtitle,
  description,
  actions,
}: ThemeCardProps) => (
  <article className="flex h-full flex-col overflow-hidden rounded-card border border-surface-border bg-surface">
    <div className="relative aspect-16/10 overflow-hidden border-b border-surface-border bg-surface-sunken">
      {preview}
    </div>
    <div className="flex min-w-0 flex-1 flex-col px-3 pt-2.5 pb-3">
      <div className="flex min-h-6 min-w-0 items-center gap-1.5">
        <h3 className="truncate text-body font-medium" title={name}>
          {name}
        </h3>
        {badge}
        {version && <span className="max-w-20 truncate text-caption text-muted-foreground">{version}</span>}
        {trailing && <div className="ml-auto flex-none">{trailing}</div>}
      </div>
      <p className="truncate text-caption text-muted-foreground">{subtitle}</p>
      {description && <p className="mt-1.5 line-clamp-2 text-caption text-pretty">{description}</p>}
      <div className="mt-auto flex flex-wrap items-center justify-end gap-1.5 pt-3">{actions}</div>
    </div>
  </article>
)

/**
 * Being in use wins over being installed, so a card has at most one badge, and none if neither
 * holds.
 */
export function StateBadge({ inUse, installed }: { inUse: boolean; installed: boolean }) {
  const { t } = useT('settings')
  if (inUse) return <Badge variant="brand">{t(($) => $.appearance.store.in_use)}</Badge>
  return installed ? <Badge variant="secondary">{t(($) => $.appearance.theme.installed)}</Badge> : null
}

/**
 * The button of the active theme stays visible but disabled. A theme can't be deselected here,
 * only replaced by using another one.
 */
export function UseButton({ id, inUse }: { id: string; inUse: boolean }) {
  const { t } = useT('settings')
  const set = useAppearanceStore((state) => state.set)
  return (
    <Button variant="outline" size="xs" disabled={inUse} onClick={() => set({ theme: id })}>
      {inUse ? t(($) => $.appearance.store.in_use) : t(($) => $.appearance.store.use)}
    </Button>
  )
}

interface RemoveButtonProps {
  name: string
  disabled?: boolean
  onRemove: () => void
}

/**
 * The visible text is the same for different themes, so the accessible label adds the theme's
 * name.
 */
export function RemoveButton({ name, disabled = false, onRemove }: RemoveButtonProps) {
  const { t } = useT('settings')
  return (
    <Button
      variant="ghost"
      size="xs"
      disabled={disabled}
      aria-label={t(($) => $.appearance.theme.remove, { name })}
      onClick={onRemove}
    >
      {t(($) => $.appearance.store.remove)}
    </Button>
  )
}
