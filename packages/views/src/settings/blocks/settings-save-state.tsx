/*
 * Works with two statuses: `status` is what the caller reports, and `shown` is the one whose line
 * is on the screen. When they differ, the old line leaves first, and only then does `shown` catch
 * up, which lets the new line enter.
 */
import { cn } from '@quorvel/core/lib/cn.ts'
import { Spinner } from '@quorvel/ui/components/spinner.tsx'
import { Check, CircleAlert } from 'lucide-react'
import { useState } from 'react'
import { usePresence } from '../../popups/use-presence.ts'
import type { AutoSaveStatus } from '../auto-save/auto-saver.ts'

interface SettingsSaveStateProps {
  status: AutoSaveStatus
  savingLabel: string
  savedLabel: string
  errorLabel: string
}

/** Shows the save status of an auto-saved form. The previous status fades out before the next one appears. */
export function SettingsSaveState({ status, savingLabel, savedLabel, errorLabel }: SettingsSaveStateProps) {
  const [shown, setShown] = useState(status)
  // From "saving" to "saved", this turns false because `shown` is still "saving", so that line
  // fades out. For "idle" it stays false, because there is no line to show.
  const { ref, presence } = usePresence<HTMLSpanElement>(shown === status && status !== 'idle')
  // Setting state during rendering can't loop here, because `shown` equals `status` in the next
  // pass.
  if (presence === null && shown !== status) setShown(status)
  // Looked up by `shown`, not by `status`, so a line keeps its icon and text while it fades out.
  const lines = {
    idle: null,
    saving: [<Spinner key="icon" className="size-3.5" />, savingLabel],
    saved: [<Check key="icon" size={14} className="text-success" />, savedLabel],
    error: [<CircleAlert key="icon" size={14} />, errorLabel],
  }
  return (
    // Always rendered, even if empty, because screen readers only announce changes in an existing live region.
    <span role="status" className="inline-flex min-h-4 text-caption text-muted-foreground">
      {presence && (
        <span
          key={shown}
          ref={ref}
          data-presence={presence}
          className={cn(
            'inline-flex items-center gap-1.5 transition-[opacity,translate] motion-reduce:transition-none',
            'data-[presence=entering]:starting:translate-y-0.5 data-[presence=entering]:starting:opacity-0',
            'data-[presence=leaving]:opacity-0 data-[presence=leaving]:duration-(--duration-micro) data-[presence=leaving]:ease-in',
            shown === 'error' && 'text-destructive',
          )}
        >
          {lines[shown]}
        </span>
      )}
    </span>
  )
}
