/*
 * Renders two dashed boxes about an autopilot's schedules: one says how many there are, the other
 * offers a button to add one.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { Plus } from 'lucide-react'

const box = 'rounded-card border border-dashed border-input px-3.5 py-3 text-caption text-muted-foreground'

/** Shown if an autopilot has several schedules. They must be edited separately on its page. */
export function ScheduleMultipleNotice({ count }: { count: number }) {
  const { t } = useT('autopilots')
  return <p className={box}>{t(($) => $.dialog.schedule_multiple_notice, { count })}</p>
}

/**
 * Only reports the click; creating the schedule is up to the caller through onAdd.
 */
export function ScheduleEmptyState({ onAdd }: { onAdd: () => void }) {
  const { t } = useT('autopilots')
  return (
    <div className={`${box} flex flex-col items-center gap-2 text-center`}>
      <p>{t(($) => $.dialog.schedule_empty)}</p>
      <Button variant="outline" size="sm" onClick={onAdd}>
        <Plus />
        {t(($) => $.dialog.schedule_add)}
      </Button>
    </div>
  )
}
