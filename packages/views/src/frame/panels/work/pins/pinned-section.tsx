import { useSidebarTreeStore } from '@quorvel/core/issues/stores/sidebar-tree-store.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useSortByDrag } from '@quorvel/ui/drag/use-sort-by-drag.ts'
import { PanelList } from '../../../../layout/list-column/panel-link.tsx'
import {
  PANEL_ROW_CLASS,
  panelRowStateClass,
  SECTION_SETTINGS_REVEAL_CLASS,
} from '../../../../layout/list-column/panel-row.ts'
import { PanelSection } from '../../../../layout/list-column/panel-section.tsx'
import { PinnedSectionSettings } from '../../settings/pinned-section-settings.tsx'
import { PinRow } from './pin-row.tsx'
import type { PanelPins } from './use-panel-pins.ts'

/** The user's pinned issues and projects. Renders nothing if there are none. */
export function PinnedSection({ pins, wsId }: { pins: PanelPins; wsId: string }) {
  const { t } = useT('layout')
  const collapsed = useSidebarTreeStore((tree) => tree.pinnedCollapsed)
  const setCollapsed = useSidebarTreeStore((tree) => tree.setPinnedCollapsed)
  const sort = useSortByDrag('vertical', pins.move)
  const { visible, displayed, limit, expanded, setExpanded, isPinActive } = pins
  if (visible.length === 0) return null
  return (
    <PanelSection
      data-pinned-section=""
      label={t(($) => $.sidebar.pinned_label)}
      action={<PinnedSectionSettings className={SECTION_SETTINGS_REVEAL_CLASS} />}
      collapsed={collapsed}
      onCollapsedChange={setCollapsed}
    >
      <PanelList {...sort}>
        {displayed.map((pin) => (
          <PinRow key={pin.id} pin={pin} wsId={wsId} active={isPinActive(pin)} />
        ))}
      </PanelList>
      {visible.length > limit && (
        <button
          type="button"
          aria-expanded={expanded}
          className={cn(PANEL_ROW_CLASS, panelRowStateClass(false), 'pl-9.5 text-caption')}
          onClick={() => setExpanded(!expanded)}
        >
          {expanded
            ? t(($) => $.sidebar.show_fewer_pins)
            : t(($) => $.sidebar.show_more_pins, { count: visible.length - limit })}
        </button>
      )}
    </PanelSection>
  )
}
