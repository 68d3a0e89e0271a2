import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { useCallback, useEffect, useRef, useState } from 'react'
import { useNavigation } from '../../navigation/navigation-context.tsx'
import { useRestoredScrollRef } from '../../platform/scroll-restoration.tsx'
import { movedAppsHref, resolveSettingsLocation, settingsHref } from '../navigation/settings-address.ts'
import { SettingsNavigation } from '../navigation/settings-navigation.tsx'
import { SettingsPageFrame } from '../navigation/settings-page-frame.tsx'
import { useSettingsLanding } from '../navigation/use-settings-landing.ts'
import { type SettingsNavigationPage, useSettingsPages } from '../navigation/use-settings-pages.tsx'

const noTabs: SettingsNavigationPage[] = []

export function SettingsPage({ extraDeviceTabs = noTabs }: { extraDeviceTabs?: SettingsNavigationPage[] }) {
  const { searchParams, pathname, replace } = useNavigation()
  const paths = useWorkspacePaths()
  const groups = useSettingsPages(extraDeviceTabs)
  const { tab, section } = resolveSettingsLocation(searchParams)
  const pages = groups.flatMap((group) => group.pages)
  const shown = pages.find(({ value }) => value === tab) ?? pages[0]

  const movedTo = tab === 'apps' ? movedAppsHref(paths.apps(), searchParams, section) : undefined
  useEffect(() => {
    if (movedTo) replace(movedTo)
  }, [movedTo, replace])

  const content = useRef<HTMLDivElement>(null)
  const scrollKey = `settings/${shown?.value}`
  const restoreScroll = useRestoredScrollRef(scrollKey)
  const attachContent = useCallback(
    (element: HTMLDivElement | null) => {
      content.current = element
      restoreScroll(element)
    },
    [restoreScroll],
  )
  const [landings, setLandings] = useState(0)
  useSettingsLanding(content, tab, section, landings)

  if (movedTo) return null
  return (
    <div className="flex h-full">
      <SettingsNavigation groups={groups} shown={shown?.value} onOpenResult={() => setLandings(landings + 1)} />
      <div
        key={scrollKey}
        ref={attachContent}
        data-tab-scroll-root={scrollKey}
        role="region"
        aria-label={shown?.label}
        // oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex -- scrolled by keyboard where a tab holds no control
        tabIndex={0}
        className="min-w-0 flex-1 overflow-y-auto focus-inset [scrollbar-gutter:stable]"
      >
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
