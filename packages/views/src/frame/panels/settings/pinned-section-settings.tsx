/*
 * Shows the settings of the pinned section, which consist of one limit. The value and its setter
 * both come from the sidebar tree store, so a change applies without a save step.
 */
import { DEFAULT_PINNED_LIMIT, useSidebarTreeStore } from '@quorvel/core/issues/stores/sidebar-tree-store.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { SectionSettingsPopover } from '../../../layout/list-column/settings/section-settings-popover.tsx'
import { LimitField, SettingsGroup } from '../../../layout/list-column/settings/settings-fields.tsx'

export function PinnedSectionSettings({ className }: { className: string }) {
  const { t } = useT('layout')
  const limit = useSidebarTreeStore((tree) => tree.pinnedLimit)
  const setLimit = useSidebarTreeStore((tree) => tree.setPinnedLimit)
  // Passes a reset handler only while the limit differs from the default, so picking the default
  // by hand withdraws it too.
  return (
    <SectionSettingsPopover
      label={t(($) => $.panels.work.pinned_settings)}
      className={className}
      onReset={limit === DEFAULT_PINNED_LIMIT ? undefined : () => setLimit(DEFAULT_PINNED_LIMIT)}
    >
      <SettingsGroup heading={t(($) => $.sidebar.pinned_label)}>
        <LimitField value={limit} onChange={setLimit} />
      </SettingsGroup>
    </SectionSettingsPopover>
  )
}
