/*
 * Builds a list of the available tool sources and shows them as tiles next to each other. Tool
 * servers are always in the list, while apps and plugins join it only if they are available in
 * this installation or workspace. The presence of `href` carries through to the tile: with it the
 * tile is a link, without it the tile is marked as the current page.
 */
import { PLUGINS_V1_FLAG, useFeatureEnabled } from '@quorvel/core/config/feature-flags.ts'
import { useComposioAvailable } from '@quorvel/core/connected-apps/availability.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { paths } from '@quorvel/core/paths/workspace-paths.ts'
import { useCurrentWorkspace } from '@quorvel/core/workspace/current-workspace.ts'
import { Badge } from '@quorvel/ui/components/badge.tsx'
import { ArrowRight, Blocks, Plug, Server, type LucideIcon } from 'lucide-react'
import { AppLink } from '../../navigation/app-link.tsx'
import { useOptionalNavigation } from '../../navigation/navigation-context.tsx'
import { SettingsSection } from '../../settings/blocks/settings-section.tsx'
import { settingsHref } from '../../settings/navigation/settings-address.ts'

interface ToolSource {
  /**
   * Serves as the React key and also selects the description under `mcp_sources`, so a new source
   * needs a text with the same key.
   */
  key: 'mcp' | 'apps' | 'plugins'
  Icon: LucideIcon
  title: string
  /** URL of the page for this source. Undefined for the current page. */
  href?: string
}

/** Compares the three sources of tools for agents: tool servers, connected apps and plugins. */
export function ToolSourcesOverview() {
  const { t } = useT('settings')
  const { t: ofLayout } = useT('layout')
  // Navigation may be absent. The plugins link then falls back to a bare query string, which the
  // browser resolves against the current address.
  const navigation = useOptionalNavigation()
  const slug = useCurrentWorkspace()?.slug
  const hasApps = useComposioAvailable()
  const hasPlugins = useFeatureEnabled(PLUGINS_V1_FLAG, false)
  const sources: ToolSource[] = [{ key: 'mcp', Icon: Server, title: t(($) => $.page.tabs.mcp) }]
  // The address of the apps page contains the workspace slug, so this source is left out until the
  // slug is known.
  if (hasApps && slug)
    sources.push({
      key: 'apps',
      Icon: Plug,
      title: ofLayout(($) => $.nav.apps),
      href: paths.workspace(slug).apps(),
    })
  if (hasPlugins)
    sources.push({
      key: 'plugins',
      Icon: Blocks,
      title: t(($) => $.page.tabs.plugins),
      href: navigation ? settingsHref(navigation.pathname, navigation.searchParams, 'plugins') : '?tab=plugins',
    })
  // With tool servers alone there is nothing to compare, so the whole section disappears.
  if (sources.length < 2) return null
  return (
    <SettingsSection title={t(($) => $.mcp_sources.title)}>
      <div className="@container mt-2.5">
        <ul className={cn('grid gap-3', sources.length === 2 ? '@lg:grid-cols-2' : '@lg:grid-cols-3')}>
          {sources.map((source) => (
            <li key={source.key} className="flex min-w-0">
              <SourceTile source={source} />
            </li>
          ))}
        </ul>
      </div>
    </SettingsSection>
  )
}

/**
 * Shared by the plain tile and the link, so both have the same size and border.
 */
const tileClass = 'min-w-0 flex-1 rounded-card border border-surface-border bg-surface px-3.5 py-3'

/**
 * The content is built once and then wrapped in either a plain block or a link.
 */
function SourceTile({ source: { key, Icon, title, href } }: { source: ToolSource }) {
  const { t } = useT('settings')
  const content = (
    <>
      <span className="flex flex-wrap items-center gap-x-2 gap-y-1 font-medium">
        <span className="flex min-w-0 grow items-center gap-2">
          <Icon size={16} aria-hidden className="flex-none text-muted-foreground" />
          <span className="min-w-0 wrap-anywhere">{title}</span>
        </span>
        {href === undefined ? (
          <Badge variant="secondary" className="h-[18px] px-1.5 text-micro">
            {t(($) => $.mcp_sources.current)}
          </Badge>
        ) : (
          <ArrowRight size={14} aria-hidden className="flex-none text-muted-foreground" />
        )}
      </span>
      <span className="mt-1 block text-caption text-pretty text-muted-foreground">{t(($) => $.mcp_sources[key])}</span>
    </>
  )
  // The current page gets no link and no hover effect, since it would lead nowhere new.
  if (href === undefined) return <div className={tileClass}>{content}</div>
  return (
    <AppLink href={href} className={cn(tileClass, 'hover:bg-surface-hover')}>
      {content}
    </AppLink>
  )
}
