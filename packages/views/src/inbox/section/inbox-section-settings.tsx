/*
 * Wraps the inbox settings in the section's popover and decides whether that popover can reset
 * them. The settings come from the sidebar store, which the lazily loaded form also reads and
 * writes.
 */
import { DEFAULT_SIDEBAR_INBOX_SETTINGS, useSidebarTreeStore } from '@quorvel/core/issues/stores/sidebar-tree-store.ts'
import { lazyComponent } from '@quorvel/core/lib/lazy-component.tsx'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { hashKey } from '@tanstack/react-query'
import { SectionSettingsPopover } from '../../layout/list-column/settings/section-settings-popover.tsx'

const InboxSettings = lazyComponent(() => import('./inbox-settings.tsx'))

/** Settings for the appearance of the inbox section, and for the types of notifications that the user receives. */
export function InboxSectionSettings({ className }: { className?: string }) {
  const { t } = useT('layout')
  const settings = useSidebarTreeStore((tree) => tree.inboxSettings)
  const setInboxSettings = useSidebarTreeStore((tree) => tree.setInboxSettings)
  // Compares by content: `hashKey` sorts object keys, so neither their order nor the object's
  // identity matters. If nothing differs from the defaults, the popover gets no reset handler.
  const isDefault = hashKey([settings]) === hashKey([DEFAULT_SIDEBAR_INBOX_SETTINGS])
  return (
    <SectionSettingsPopover
      label={t(($) => $.panels.work.inbox_settings)}
      {...(className && { className })}
      onReset={isDefault ? undefined : () => setInboxSettings(DEFAULT_SIDEBAR_INBOX_SETTINGS)}
    >
      <InboxSettings />
    </SectionSettingsPopover>
  )
}
