/*
 * Lets the user choose which built-in views are starred and whether views show a count. The two
 * parts are stored separately: stars go through the `sidebar` object of the caller, and the count
 * switch writes to the sidebar tree store.
 */
import { BUILTIN_VIEW_KEYS, builtinViewItemId } from '@quorvel/core/issue-views/builtin-views.ts'
import type { SidebarViews } from '@quorvel/core/issue-views/use-sidebar-views.ts'
import { useSidebarTreeStore } from '@quorvel/core/issues/stores/sidebar-tree-store.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useBuiltinViewLabel } from '../../../issues/saved-views/builtin-view-names.ts'
import { SectionSettingsPopover } from '../../../layout/list-column/settings/section-settings-popover.tsx'
import { SettingsGroup, SwitchField } from '../../../layout/list-column/settings/settings-fields.tsx'

interface ViewsSectionSettingsProps {
  /**
   * Passed in rather than read here, so the switches act on the same stars as the caller's list.
   */
  sidebar: SidebarViews
  className: string
}

export function ViewsSectionSettings({ sidebar, className }: ViewsSectionSettingsProps) {
  const { t } = useT('layout')
  const labelOf = useBuiltinViewLabel()
  const showCount = useSidebarTreeStore((tree) => tree.viewsShowCount)
  const setShowCount = useSidebarTreeStore((tree) => tree.setViewsShowCount)
  return (
    <SectionSettingsPopover label={t(($) => $.panels.work.views_settings)} className={className}>
      <SettingsGroup heading={t(($) => $.panels.work.views_builtin)}>
        {BUILTIN_VIEW_KEYS.map((key) => {
          // Stars are kept by item id, not by the key of the view. Reading, starring and
          // unstarring must all use this id, while the label is looked up by the key.
          const id = builtinViewItemId(key)
          return (
            <SwitchField
              key={key}
              label={labelOf(key)}
              checked={sidebar.isStarred(id)}
              onChange={(on) => (on ? sidebar.star(id) : sidebar.unstar(id))}
            />
          )
        })}
      </SettingsGroup>
      <SwitchField label={t(($) => $.panels.work.views_show_count)} checked={showCount} onChange={setShowCount} />
    </SectionSettingsPopover>
  )
}
