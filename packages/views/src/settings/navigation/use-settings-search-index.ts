import { isMuted } from '@quorvel/core/inbox/preferences/preference-table.ts'
import { notificationPreferenceOptions } from '@quorvel/core/inbox/system-notifications.ts'
import { browserNotificationSettingAvailable } from '@quorvel/core/inbox/web-notification.ts'
import { type Lookup, useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceSlug } from '@quorvel/core/paths/workspace-slug.tsx'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { useIsGuest } from '@quorvel/core/workspace/members.ts'
import { useQuery } from '@tanstack/react-query'
import { useMemo } from 'react'
import type { SettingsSearchEntry } from './search-settings.ts'
import { PAGE_DESCRIPTIONS, searchableSettings } from './settings-search-table.ts'

/** An example identifier, inserted into the description of automatic links. */
const example = 'QRV-123'

/** The preferences that guests don't have. */
const memberPreferences = ['running-agent-reply', 'chat', 'issue']

/** Returns an empty text if a key has no translation. */
const textOf = (t: Lookup, keys: string | readonly string[] = []): string => {
  const texts = [keys].flat().map((key) => t(key, { defaultValue: '', example }))
  return texts.includes('') ? '' : texts.join(' · ')
}

function settingsSearchEntries(
  t: Lookup,
  pages: readonly { value: string; label: string }[],
  areCommentsOn: boolean,
  hasBrowserPermission: boolean,
  isGuest: boolean,
): SettingsSearchEntry[] {
  const offered = new Set(pages.map(({ value }) => value))
  const described = (entry: SettingsSearchEntry, keys: string | readonly string[] | undefined) => {
    const description = textOf(t, keys)
    return description ? { ...entry, description } : entry
  }
  return [
    ...pages.map(({ value, label }) => described({ tab: value, title: label }, PAGE_DESCRIPTIONS[value])),
    ...searchableSettings(areCommentsOn, hasBrowserPermission)
      .filter(({ tab, anchor = '' }) => offered.has(tab) && !(isGuest && memberPreferences.includes(anchor)))
      .map(({ title, description, ...place }) => described({ ...place, title: textOf(t, title) }, description))
      .filter(({ title }) => title !== ''),
  ]
}

/** Returns the entries for the settings search: the available pages and their settings. Doesn't load any page. */
export function useSettingsSearchIndex(pages: readonly { value: string; label: string }[]): SettingsSearchEntry[] {
  const { t } = useT('settings')
  const ws = useWorkspaceId()
  const isGuest = useIsGuest(ws)
  const { data: areCommentsOn = true } = useQuery({
    ...notificationPreferenceOptions(ws, useWorkspaceSlug() ?? ''),
    enabled: false, // only what another screen has read already
    select: ({ preferences }) => !isMuted(preferences, 'comments'),
  })
  return useMemo(
    () => settingsSearchEntries(t, pages, areCommentsOn, browserNotificationSettingAvailable(), isGuest),
    [t, pages, areCommentsOn, isGuest],
  )
}
