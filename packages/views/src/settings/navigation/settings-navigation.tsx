import { useT } from '@quorvel/core/lib/use-t.ts'
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { Search } from 'lucide-react'
import { useCallback, useMemo, useState } from 'react'
import { useAppShell } from '../../layout/app-shell/app-shell.tsx'
import { ListColumn } from '../../layout/list-column/list-column.tsx'
import { PanelHeader } from '../../layout/list-column/panel-header.tsx'
import { PANEL_ROW_CLASS, panelRowAnchor, panelRowStateClass } from '../../layout/list-column/panel-row.ts'
import { AppLink } from '../../navigation/app-link.tsx'
import { useNavigation } from '../../navigation/navigation-context.tsx'
import { useRestoredScrollRef } from '../../platform/scroll-restoration.tsx'
import { searchSettings, type SettingsSearchResult } from './search-settings.ts'
import { settingsHref } from './settings-address.ts'
import { SettingsSearch } from './settings-search.tsx'
import type { SettingsPageGroup } from './use-settings-pages.tsx'
import { useSettingsSearchIndex } from './use-settings-search-index.ts'

interface SettingsNavigationProps {
  groups: readonly SettingsPageGroup[]
  /** The current page. */
  shown: string | undefined
  /** Called when a search result is opened, even if the URL doesn't change. */
  onOpenResult: () => void
}

const noPages: SettingsPageGroup['pages'] = []

/** The settings sidebar. Lists all pages or the search results. */
export function SettingsNavigation({ groups, shown, onOpenResult }: SettingsNavigationProps) {
  const { t } = useT('settings')
  const { t: layout } = useT('layout')
  const shell = useAppShell()
  const { searchParams, pathname, push } = useNavigation()
  const scroller = useRestoredScrollRef('settings-navigation')
  const [isOpen, setOpen] = useState(false)
  const [query, setQuery] = useState('')
  const allPages = useMemo(() => groups.flatMap((group) => group.pages), [groups])
  const index = useSettingsSearchIndex(isOpen ? allPages : noPages)
  const results = useMemo(() => searchSettings(index, query), [index, query])

  // Scrolls the entry of the open page into view. Links and the command palette can open a page whose entry is out of
  // view.
  const reveal = useCallback((entry: HTMLAnchorElement | null) => entry?.scrollIntoView({ block: 'nearest' }), [])

  const pathOf = ({ tab, anchor, integration }: SettingsSearchResult): string => {
    const group = groups.find(({ pages }) => pages.some(({ value }) => value === tab))
    const page = group?.pages.find(({ value }) => value === tab)
    return [group?.name, (anchor || integration) && page?.label].filter(Boolean).join(' › ')
  }
  const open = ({ tab, anchor }: SettingsSearchResult) => {
    push(settingsHref(pathname, searchParams, tab, { section: anchor }))
    onOpenResult()
  }

  return (
    // In a narrow window nothing could expand the list again, so it is never collapsed there.
    <ListColumn collapsed={shell?.navCollapsed}>
      <PanelHeader as="h1" title={layout(($) => $.nav.settings)}>
        {!isOpen && (
          <IconButton label={t(($) => $.search.label)} onClick={() => setOpen(true)}>
            <Search />
          </IconButton>
        )}
      </PanelHeader>
      {isOpen && (
        <SettingsSearch
          query={query}
          onQueryChange={setQuery}
          results={results}
          pathOf={pathOf}
          onOpen={open}
          onLeave={() => setOpen(false)}
        />
      )}
      {query.trim() === '' && (
        <nav
          ref={scroller}
          data-tab-scroll-root="settings-navigation"
          aria-label={t(($) => $.page.navigation)}
          className="flex min-h-0 flex-1 scroll-py-2 flex-col gap-6 overflow-y-scroll pb-2 pl-2"
        >
          {groups.map(({ name, pages }) => (
            <section key={name}>
              <h2 className="flex h-7 items-center px-3 text-caption font-medium text-muted-foreground">{name}</h2>
              {pages.map(({ value, label, icon: Icon }) => (
                <AppLink
                  key={value}
                  ref={value === shown ? reveal : undefined}
                  href={settingsHref(pathname, searchParams, value)}
                  aria-current={value === shown ? 'page' : undefined}
                  {...panelRowAnchor(value === shown)}
                  className={`${PANEL_ROW_CLASS} ${panelRowStateClass(value === shown)}`}
                >
                  <Icon size={16} />
                  <span className="truncate">{label}</span>
                </AppLink>
              ))}
            </section>
          ))}
        </nav>
      )}
    </ListColumn>
  )
}
