import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useCurrentWorkspace } from '@quorvel/core/workspace/current-workspace.ts'
import type { LucideIcon } from 'lucide-react'
import type { ReactNode } from 'react'
import { useAppShell } from '../../layout/app-shell/app-shell.tsx'
import { PanelHeader } from '../../layout/list-column/panel-header.tsx'
import { ListColumn } from '../../layout/list-column/list-column.tsx'
import { AppLink } from '../../navigation/app-link.tsx'
import { useNavigation } from '../../navigation/navigation-context.tsx'
import { useRestoredScrollRef } from '../../platform/scroll-restoration.tsx'
import { resolveSettingsLocation, settingsHref } from '../navigation/settings-address.ts'
import { SettingsPageFrame } from '../navigation/settings-page-frame.tsx'
import { accountTabs, workspaceTabs, type SettingsTab } from '../settings-tabs.ts'

/** One page of the settings, as the navigation lists it. */
export interface SettingsNavigationPage {
  value: string
  label: string
  icon: LucideIcon
  content: ReactNode
}

// placeholder: search in the settings, the way on to the Apps page, and the landing on one setting
export function SettingsPage({ extraDeviceTabs = [] }: { extraDeviceTabs?: SettingsNavigationPage[] }) {
  const { t } = useT('settings')
  const { t: layout } = useT('layout')
  const shell = useAppShell()
  const { searchParams, pathname } = useNavigation()
  const navigation = useRestoredScrollRef('settings-navigation')
  const content = useRestoredScrollRef('settings')
  const workspace = useCurrentWorkspace()
  const page = ({ value, icon, Tab }: SettingsTab): SettingsNavigationPage => ({
    value,
    icon,
    label: t(($) => $.page.tabs[value.replaceAll('-', '_')]),
    content: <Tab />,
  })
  const groups = [
    { name: t(($) => $.page.groups.account), pages: accountTabs.map(page) },
    { name: t(($) => $.page.groups.device), pages: extraDeviceTabs },
    { name: workspace?.name ?? t(($) => $.page.workspace_fallback), pages: workspaceTabs.map(page) },
  ].filter(({ pages }) => pages.length > 0)
  const pages = groups.flatMap((group) => group.pages)
  const { tab } = resolveSettingsLocation(searchParams)
  const shown = pages.find(({ value }) => value === tab) ?? pages[0]

  return (
    <div className="flex h-full">
      <ListColumn collapsed={shell?.listCollapsed}>
        <PanelHeader as="h1" title={layout(($) => $.nav.settings)} />
        <nav
          ref={navigation}
          data-tab-scroll-root="settings-navigation"
          aria-label={t(($) => $.page.navigation)}
          className="flex min-h-0 flex-1 flex-col gap-6 overflow-y-auto px-2 pb-2"
        >
          {groups.map(({ name, pages: entries }) => (
            <section key={name}>
              <h2 className="flex h-7 items-center px-3 text-caption font-medium text-muted-foreground">{name}</h2>
              {entries.map(({ value, label, icon: Icon }) => (
                <AppLink
                  key={value}
                  href={settingsHref(pathname, searchParams, value)}
                  aria-current={value === shown?.value ? 'page' : undefined}
                  className={cn(
                    'flex h-8 items-center gap-2.5 rounded-button px-3 text-muted-foreground hover:bg-surface-hover hover:text-foreground',
                    'aria-[current=page]:bg-sidebar-accent aria-[current=page]:font-medium aria-[current=page]:text-foreground',
                  )}
                >
                  <Icon size={16} />
                  <span className="truncate">{label}</span>
                </AppLink>
              ))}
            </section>
          ))}
        </nav>
      </ListColumn>
      <div ref={content} data-tab-scroll-root="settings" className="min-w-0 flex-1 overflow-y-auto">
        {shown && (
          <SettingsPageFrame
            key={shown.value}
            title={shown.label}
            href={settingsHref(pathname, searchParams, shown.value)}
          >
            {shown.content}
          </SettingsPageFrame>
        )}
      </div>
    </div>
  )
}
