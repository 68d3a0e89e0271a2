/*
 * Tells the user which parts of a skill have unsaved changes and offers to save or discard them.
 * The list of changed parts alone decides whether the bar is open, while the flags for saving only
 * affect its buttons. The component holds no draft, so a click just calls the handler from the
 * props, and the bar closes once the caller passes an empty list.
 */
import type { SkillDraftPart } from '@quorvel/core/skills/skill-draft.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { useLastWhileOpen } from '../../popups/last-while-open.tsx'
import { usePresence } from '../../popups/use-presence.ts'

interface SkillSaveBarProps {
  /** The parts with unsaved changes. The bar is visible while there are any. */
  changed: readonly SkillDraftPart[]
  /**
   * Separate from the list of changes, so the bar can be visible with a disabled save button.
   */
  canSave: boolean
  /**
   * Disables discarding, so the draft can't be dropped from here in the middle of a save.
   */
  isSaving: boolean
  onDiscard: () => void
  onSave: () => void
}

/** Floating bar with buttons for saving and discarding the changes on the page. */
export function SkillSaveBar({ changed, canSave, isSaving, onDiscard, onSave }: SkillSaveBarProps) {
  const { t } = useT('skills')
  const isOpen = changed.length > 0
  // The presence value, not isOpen, decides whether the bar is rendered, which leaves time for the
  // transition on closing.
  const { ref, presence } = usePresence<HTMLDivElement>(isOpen)
  // When the bar closes, the list is empty and the joined text would be too. Keeping the last text
  // stops the summary from going blank during the transition.
  const parts = useLastWhileOpen(isOpen, changed.map((part) => t(($) => $.detail.save_bar.parts[part])).join(' · '))
  // The outer element stays mounted while the bar is closed, because screen readers announce
  // changes inside a status region that already exists. It ignores the pointer, so the page below
  // stays clickable, and the bar turns the pointer on again for itself. The bar is inert while
  // leaving, so a late click can't save or discard.
  return (
    <div
      role="status"
      className="pointer-events-none absolute inset-x-0 bottom-6 z-20 flex justify-center px-4 max-md:bottom-20"
    >
      {presence && (
        <div
          ref={ref}
          data-presence={presence}
          inert={!isOpen}
          className={cn(
            'pointer-events-auto flex h-11 max-w-full items-center gap-2 rounded-menu border border-surface-border bg-popover',
            'pr-2 pl-4 text-label font-normal text-popover-foreground shadow-menu',
            'transition-[opacity,translate] duration-(--duration-fast) ease-out motion-reduce:transition-none',
            'data-[presence=entering]:starting:translate-y-2 data-[presence=entering]:starting:opacity-0',
            'data-[presence=leaving]:translate-y-2 data-[presence=leaving]:opacity-0',
          )}
        >
          <span className="mr-2 min-w-0 truncate">{t(($) => $.detail.save_bar.changed_summary, { parts })}</span>
          <Button variant="ghost" size="sm" disabled={isSaving} onClick={onDiscard}>
            {t(($) => $.detail.save_bar.discard)}
          </Button>
          <Button size="sm" loading={isSaving} disabled={!canSave} onClick={onSave}>
            {isSaving ? t(($) => $.detail.save_bar.saving) : t(($) => $.detail.save_bar.save)}
          </Button>
        </div>
      )}
    </div>
  )
}
