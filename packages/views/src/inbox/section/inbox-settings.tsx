/*
 * Renders the form inside the inbox section's settings popover. Its first group changes the
 * section's appearance and writes straight to the sidebar store. The second group switches types
 * of notifications on and off: it reads the workspace's preferences with a query, saves them with
 * a mutation, and reports a failed save to the user.
 */
import { useUpdateNotificationPreferences } from '@quorvel/core/inbox/preferences/preference-mutations.ts'
import {
  isMuted,
  INBOX_NOTIFICATION_GROUPS,
  type PreferenceMap,
} from '@quorvel/core/inbox/preferences/preference-table.ts'
import { notificationPreferenceOptions } from '@quorvel/core/inbox/system-notifications.ts'
import { useSidebarTreeStore } from '@quorvel/core/issues/stores/sidebar-tree-store.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspacePaths, useWorkspaceSlug } from '@quorvel/core/paths/workspace-slug.tsx'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { useQuery } from '@tanstack/react-query'
import { LimitField, SettingsGroup, SwitchField } from '../../layout/list-column/settings/settings-fields.tsx'
import { AppLink } from '../../navigation/app-link.tsx'
import { useReportedChange } from '../../platform/use-reported-change.ts'

/**
 * Must remain the default export, because the popover loads this module with a dynamic import that
 * names no export.
 */
export default function InboxSettings() {
  const { t } = useT('layout')
  const settings = useSidebarTreeStore((tree) => tree.inboxSettings)
  // Each field passes only its own key, so the setter has to leave the other settings unchanged.
  const set = useSidebarTreeStore((tree) => tree.setInboxSettings)
  return (
    <>
      <SettingsGroup heading={t(($) => $.nav.inbox)}>
        <LimitField value={settings.limit} onChange={(limit) => set({ limit })} />
        <SwitchField
          label={t(($) => $.panels.work.inbox_compact)}
          checked={settings.compact}
          onChange={(compact) => set({ compact })}
        />
        <SwitchField
          label={t(($) => $.panels.work.inbox_show_count)}
          checked={settings.showCount}
          onChange={(showCount) => set({ showCount })}
        />
        <SwitchField
          label={t(($) => $.panels.work.inbox_rail_badge)}
          checked={settings.railBadge}
          onChange={(railBadge) => set({ railBadge })}
        />
      </SettingsGroup>
      <InboxNotificationTypes />
    </>
  )
}

/** The server doesn't create notifications of the types that are switched off. */
function InboxNotificationTypes() {
  const { t } = useT('layout')
  const { t: ofSettings } = useT('settings')
  const report = useReportedChange()
  const ws = useWorkspaceId()
  const settingsPath = useWorkspacePaths().settings()
  const { data } = useQuery(notificationPreferenceOptions(ws, useWorkspaceSlug() ?? ''))
  const { mutateAsync: update } = useUpdateNotificationPreferences()
  // Until the query has data, the map is empty, and each switch shows what `isMuted` returns for a
  // missing entry.
  const preferences = data?.preferences ?? {}
  // Callbacks passed to `mutate` are only called for the latest of several quick changes.
  const save = async (next: PreferenceMap) => {
    // Takes a function, not a promise, so that `report` starts the update itself. `mutateAsync`
    // returns a separate promise for each call, so each change gets its own result.
    await report(
      () => update(next),
      ofSettings(($) => $.notifications.toast_failed),
    )
  }
  // A switch is on if its group isn't muted. Changing it sends the whole map with one entry
  // replaced: if groups `a` and `b` are both `all`, switching `b` off sends `a: 'all', b:
  // 'muted'`. The handler doesn't wait for the save, hence the `void`.
  return (
    <SettingsGroup heading={t(($) => $.panels.work.inbox_types)} hint={t(($) => $.panels.work.inbox_types_hint)}>
      {INBOX_NOTIFICATION_GROUPS.map((group) => (
        <SwitchField
          key={group}
          label={ofSettings(($) => $.notifications.groups[group].label)}
          checked={!isMuted(preferences, group)}
          onChange={(on) => void save({ ...preferences, [group]: on ? 'all' : 'muted' })}
        />
      ))}
      <AppLink href={`${settingsPath}?tab=notifications`} className="self-start text-muted-foreground hover:underline">
        {t(($) => $.panels.work.inbox_more_settings)}
      </AppLink>
    </SettingsGroup>
  )
}
