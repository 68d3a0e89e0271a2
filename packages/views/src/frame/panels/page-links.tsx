/*
 * Turns workspace page keys into panel links. `WORKSPACE_PAGES` gives the icon and label key of
 * each one, the path builder of the same name gives its address, and the links keep the order of
 * `pages`.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import { WORKSPACE_PAGES, type WorkspacePage } from '@quorvel/core/paths/workspace-pages.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { useNavigation } from '../../navigation/navigation-context.tsx'
import { ROUTE_ICON_COMPONENTS } from '../../layout/route-icons.ts'
import { PanelLink, PanelList } from '../../layout/list-column/panel-link.tsx'

/** Links to pages of the workspace, as they are named everywhere. */
export function PageLinks({ pages }: { pages: readonly WorkspacePage[] }) {
  const { t } = useT('layout')
  const paths = useWorkspacePaths()
  const { pathname } = useNavigation()
  return (
    <PanelList>
      {pages.map((page) => {
        const { icon, navKey } = WORKSPACE_PAGES[page]
        const Icon = ROUTE_ICON_COMPONENTS[icon]
        const href = paths[page]()
        // The added slash stops addresses that merely begin alike from matching. For an `href` of
        // `/w/apps`, `/w/apps/3` is active but `/w/apps-old` isn't.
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
