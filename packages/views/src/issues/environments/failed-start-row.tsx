import { useT } from '@quorvel/core/lib/use-t.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { TooltipHint } from '@quorvel/ui/components/tooltip-hint.tsx'
import { Server } from 'lucide-react'
import { StatusRow } from './status-row.tsx'

interface FailedStartRowProps {
  title: string
  state: string
  meta: string
  /** The error message that the machine has reported. */
  error: string
  canRetry: boolean
  onRetry: () => void
  onDismiss: () => void
}

export function FailedStartRow({ title, state, meta, error, canRetry, onRetry, onDismiss }: FailedStartRowProps) {
  const { t } = useT('issues')
  return (
    <div className="mx-3 rounded-sm">
      <TooltipHint side="left" label={error}>
        <div>
          <StatusRow
            icon={<Server size={14} aria-hidden className="text-destructive" />}
            title={title}
            state={<span className="text-destructive">{state}</span>}
            meta={meta}
          />
        </div>
      </TooltipHint>
      <div className="flex flex-wrap gap-1.5 pb-1.5 pl-8">
        <Button variant="outline" size="xs" disabled={!canRetry} onClick={onRetry}>
          {t(($) => $.environments.retry)}
        </Button>
        <Button variant="ghost" size="xs" onClick={onDismiss}>
          {t(($) => $.environments.dismiss)}
        </Button>
      </div>
    </div>
  )
}
