/*
 * Lets a person reorder, hide and show the sections of the issue sidebar from a popover. The order
 * and the hidden sections live in a shared store, and each drag or switch writes to it directly,
 * so there is no save step. The popover itself keeps only a snapshot of which sections are empty,
 * which serves for the notes beside the rows.
 */
import {
  selectIssueSidebarCustomized,
  useIssueSidebarSectionsStore,
} from '@quorvel/core/issues/stores/issue-sidebar-sections-store.ts'
import { movedTo } from '@quorvel/core/lib/item-order.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { Popover, PopoverContent, PopoverTrigger, type PopoverContentProps } from '@quorvel/ui/components/popover.tsx'
import { useSortByDrag } from '@quorvel/ui/drag/use-sort-by-drag.ts'
import { RotateCcw } from 'lucide-react'
import { useId, useState, type ReactElement } from 'react'
import { ISSUE_SIDEBAR_ALWAYS_SHOWN, type IssueSidebarSection, resolveIssueSidebarOrder } from '../sidebar-sections.ts'
import { useIssueSidebarSectionLabels } from '../use-section-labels.ts'
import { SectionRow } from './section-row.tsx'

interface IssueSidebarSettingsProps extends Pick<PopoverContentProps, 'side' | 'align'> {
  /**
   * Sections that can be listed here. The others keep their place in the stored order.
   */
  available: readonly IssueSidebarSection[]
  trigger: ReactElement
  /** Sections that are empty on the current issue. */
  getEmptySections: () => readonly IssueSidebarSection[]
}

/** Chooses the sections of the sidebar and their order. Applies at once to all issues. */
export function IssueSidebarSettings({
  available,
  trigger,
  getEmptySections,
  side = 'bottom',
  align = 'end',
}: IssueSidebarSettingsProps) {
  // Taken at each opening and kept until the next one, so the notes don't change while somebody is
  // using the list.
  const [empty, setEmpty] = useState<readonly IssueSidebarSection[]>([])
  return (
    <Popover onOpenChange={(open) => open && setEmpty(getEmptySections())}>
      <PopoverTrigger render={trigger} />
      <PopoverContent side={side} align={align} className="w-72 gap-1 p-1">
        <SectionList available={available} empty={empty} />
      </PopoverContent>
    </Popover>
  )
}

function SectionList({ available, empty }: { available: readonly IssueSidebarSection[]; empty: readonly string[] }) {
  const { t } = useT('issues')
  const titleId = useId()
  const labels = useIssueSidebarSectionLabels()
  const { order: saved, hidden, setOrder, setHidden, reset } = useIssueSidebarSectionsStore()
  const isCustomized = useIssueSidebarSectionsStore(selectIssueSidebarCustomized)
  // The saved order may lack sections or name unknown ones. Resolving it first gives a complete
  // list to show and to move within.
  const order = resolveIssueSidebarOrder(saved)
  const listed = order.filter((id) => available.includes(id))
  // Moves within the full order, not the listed rows. Saving only the listed rows would drop the
  // positions of sections that are unavailable here. If movedTo gives no result, the resolved
  // order is stored as it is.
  const move = (id: string, over: string) => setOrder(movedTo(order, id, over) ?? order)
  const sort = useSortByDrag('vertical', move)

  // A section that is always shown gets that note even when it is empty. A hidden section gets
  // none, since its switch already explains why it is absent. So an empty relations section reads
  // as empty until it is switched off.
  const noteOf = (id: IssueSidebarSection) => {
    if (ISSUE_SIDEBAR_ALWAYS_SHOWN.includes(id)) return t(($) => $.detail.sidebar_settings.always_shown)
    return !hidden.includes(id) && empty.includes(id) ? t(($) => $.detail.sidebar_settings.empty) : undefined
  }
  return (
    <>
      <div className="flex items-center justify-between pl-2">
        <span id={titleId} className="text-label">
          {t(($) => $.detail.sidebar_settings.title)}
        </span>
        <Button variant="ghost" size="xs" disabled={!isCustomized} onClick={reset}>
          <RotateCcw />
          {t(($) => $.detail.sidebar_settings.reset)}
        </Button>
      </div>
      <ul aria-labelledby={titleId} {...sort}>
        {listed.map((id) => (
          <SectionRow
            key={id}
            id={id}
            label={labels[id]}
            note={noteOf(id)}
            shown={!hidden.includes(id)}
            locked={ISSUE_SIDEBAR_ALWAYS_SHOWN.includes(id)}
            onShownChange={(shown) => setHidden(id, !shown)}
          />
        ))}
      </ul>
      <p className="px-2 py-1 text-caption text-muted-foreground">{t(($) => $.detail.sidebar_settings.footer)}</p>
    </>
  )
}
