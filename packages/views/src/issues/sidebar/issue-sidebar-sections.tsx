/*
 * Puts the sections of an issue's sidebar in a stack, filtered and sorted by what a shared store
 * holds for the person. The caller passes the rendered content by section id, and the stored order
 * and hidden list decide which entries are placed. The same settings component appears twice with
 * the same props: behind a button that floats over the top right corner, and behind a row near the
 * end that shows how many sections are hidden. Both receive a function that finds out from the DOM
 * which visible sections are empty.
 */
import { useIssueSidebarSectionsStore } from '@quorvel/core/issues/stores/issue-sidebar-sections-store.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { EyeOff, SlidersHorizontal } from 'lucide-react'
import { useRef, type ReactNode } from 'react'
import { IssueSidebarStack } from './issue-sidebar-frame.tsx'
import { IssueSidebarSettings } from './settings/issue-sidebar-settings.tsx'
import { type IssueSidebarSection, resolveIssueSidebarOrder } from './sidebar-sections.ts'

interface IssueSidebarSectionsProps {
  sections: Record<IssueSidebarSection, ReactNode>
  /** The sections that this person can see on this issue. */
  available: readonly IssueSidebarSection[]
  addRow?: ReactNode
  footer?: ReactNode
}

/** Renders the sections of an issue's sidebar in the person's own order. */
export function IssueSidebarSections({ sections, available, addRow, footer }: IssueSidebarSectionsProps) {
  const { t } = useT('issues')
  const { order, hidden } = useIssueSidebarSectionsStore()
  const stack = useRef<HTMLDivElement>(null)
  // An id must be both available and not hidden. With the resolved order a, b, c, the available
  // ids a and c, and c hidden, only a is rendered.
  const visible = resolveIssueSidebarOrder(order).filter((id) => available.includes(id) && !hidden.includes(id))
  // Counts over the available ids, so a hidden section that this issue doesn't offer isn't
  // announced.
  const hiddenCount = available.filter((id) => hidden.includes(id)).length

  // A section may render nothing, which its ReactNode doesn't reveal, so this looks for a child
  // element in each wrapper. It must be called after rendering: while the ref is null, every
  // visible section counts as empty.
  const getEmptySections = () =>
    visible.filter((id) => !stack.current?.querySelector(`[data-issue-sidebar-section="${id}"] > *`))
  const settings = { available, getEmptySections }
  return (
    <div ref={stack} data-qv="issue-properties" className="group/sections relative">
      {/* The first section header leaves room for the button above it. */}
      <IssueSidebarStack className="[&>:nth-child(1_of_:not(:empty))_[data-slot=issue-sidebar-section-header]]:pr-9.5">
        {visible.map((id) => (
          <div key={id} data-issue-sidebar-section={id} className="empty:hidden">
            {sections[id]}
          </div>
        ))}
        {addRow}
        {hiddenCount > 0 && (
          <div className="px-3">
            <IssueSidebarSettings
              {...settings}
              side="top"
              align="start"
              trigger={
                <button
                  type="button"
                  className="flex h-8 w-full items-center gap-2 rounded-sm px-2 text-label font-normal text-faint-foreground hover:bg-surface-hover hover:text-foreground"
                >
                  <EyeOff size={14} aria-hidden />
                  <span>{t(($) => $.detail.sidebar_settings.hidden_count, { count: hiddenCount })}</span>
                  <span aria-hidden>·</span>
                  <span>{t(($) => $.detail.sidebar_settings.customize)}</span>
                </button>
              }
            />
          </div>
        )}
        {footer}
      </IssueSidebarStack>
      <div className="absolute top-0 right-3 opacity-0 transition-opacity group-hover/sections:opacity-100 focus-within:opacity-100 has-data-popup-open:opacity-100 pointer-coarse:opacity-100">
        <IssueSidebarSettings
          {...settings}
          trigger={
            <IconButton size="icon-xs" label={t(($) => $.detail.sidebar_settings.open)} tooltipSide="bottom">
              <SlidersHorizontal />
            </IconButton>
          }
        />
      </div>
    </div>
  )
}
