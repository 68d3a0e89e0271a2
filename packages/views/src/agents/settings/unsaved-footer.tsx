import { useT } from '@quorvel/core/lib/use-t.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { cn } from '@quorvel/core/lib/cn.ts'

interface UnsavedFooterProps {
  isDirty: boolean
  isSaving: boolean
  /** True if the form contains invalid values and can't be saved. */
  isInvalid?: boolean
  onSave: () => void
  /** Discards the changes. Omit it to hide the button. */
  onDiscard?: () => void
  className?: string
}

/**
 * The footer of a form that isn't saved automatically. It shows whether there are unsaved changes, and has the save
 * button.
 */
export function UnsavedFooter({ isDirty, isSaving, isInvalid, onSave, onDiscard, className }: UnsavedFooterProps) {
  const { t } = useT('agents')
  return (
    <div className={cn('flex items-center justify-end gap-2', className)}>
      {isDirty && (
        <span role="status" className="flex items-center gap-1.5 text-caption text-muted-foreground">
          <span aria-hidden className="size-1.5 rounded-full bg-warning" />
          {t(($) => $.tab_body.common.unsaved_changes)}
        </span>
      )}
      {isDirty && onDiscard && (
        <Button variant="ghost" size="sm" disabled={isSaving} onClick={onDiscard}>
          {t(($) => $.tab_body.common.discard)}
        </Button>
      )}
      <Button size="sm" loading={isSaving} disabled={!isDirty || isSaving || isInvalid} onClick={onSave}>
        {t(($) => $.tab_body.common.save)}
      </Button>
    </div>
  )
}
