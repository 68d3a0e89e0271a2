import { useT } from '@quorvel/core/lib/use-t.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { cn } from '@quorvel/core/lib/cn.ts'

interface UnsavedFooterProps {
  isDirty: boolean
  isSaving: boolean
  /** The form holds something that can't be saved. */
  isInvalid?: boolean
  onSave: () => void
  /** Without it there is no button to discard the changes. */
  onDiscard?: () => void
  className?: string
}

/** Ends a form that is saved by hand: whether there is something to save, and the button for it. */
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
