/*
 * Turns page keys into a list of links. Each key selects a path segment, an icon and a translated
 * label, and the current path decides which links are active.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import { WORKSPACE_PAGES, type WorkspacePage } from '@quorvel/core/paths/workspace-pages.ts'
import { useWorkspaceSlug } from '@quorvel/core/paths/workspace-slug.tsx'
import { useNavigation } from '../../navigation/navigation-context.tsx'
import { ROUTE_ICON_COMPONENTS } from '../route-icons.ts'
import { PanelLink, PanelList } from './panel-link.tsx'

/** Links to pages of the workspace, as they are named everywhere. */
export function PageLinks({ pages }: { pages: readonly WorkspacePage[] }) {
  const { t } = useT('layout')
  const slug = useWorkspaceSlug() ?? ''
  const { pathname } = useNavigation()
  return (
    <PanelList>
      {pages.map((page) => {
        const { segment, icon, navKey } = WORKSPACE_PAGES[page]
        const Icon = ROUTE_ICON_COMPONENTS[icon]
        // The slug is encoded so that it stays a single path segment. The active check below
        // appends a slash: with `/fen/a`, the path `/fen/a/1` matches but `/fen/ab` doesn't.
        const href = `/${encodeURIComponent(slug)}/${segment}`
        return (
          <PanelLink
            key={page}
            href={href}
            label={t(($) => $.nav[navKey])}
            active={pathname === href || pathname.startsWith(`${href}/`)}
            icon={<Icon />}
          />
        )
      })}
    </PanelList>
  )
}
