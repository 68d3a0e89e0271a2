import { useT } from '@quorvel/core/lib/use-t.ts'
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { Popover, PopoverContent, PopoverTrigger } from '@quorvel/ui/components/popover.tsx'
import { Plus } from 'lucide-react'
import { useRef, useState } from 'react'
import { useReopenOnReveal } from '../use-reopen-on-reveal.ts'
import { WakeupCreateForm } from './wakeup-create-form.tsx'

interface WakeupCreateProps {
  workspaceId: string
  issueId: string
  defaultAgentId?: string | undefined
  defaultOpen?: boolean
  onOpenChange?: (open: boolean) => void
}

/** Button that opens the form for a new rule. */
export function WakeupCreate({
  workspaceId,
  issueId,
  defaultAgentId = '',
  defaultOpen = false,
  onOpenChange,
}: WakeupCreateProps) {
  const { t } = useT('issues')
  const [open, setOpen] = useState(defaultOpen)
  /** Keeps the popover open during a request, and during a click in the issue picker, which lies outside the popover. */
  const isBusy = useRef(false)
  const change = (next: boolean) => {
    setOpen(next)
    onOpenChange?.(next)
  }
  useReopenOnReveal(defaultOpen, () => setOpen(true))
  return (
    <Popover open={open} onOpenChange={(next) => !isBusy.current && change(next)}>
      <PopoverTrigger
        render={
          <IconButton size="icon-xs" label={t(($) => $.wakeups.create.open)}>
            <Plus />
          </IconButton>
        }
      />
      <PopoverContent
        side="left"
        align="start"
        sideOffset={12}
        className="w-105 max-w-[calc(100vw-2rem)] overflow-y-auto p-4"
      >
        {open && (
          <WakeupCreateForm
            workspaceId={workspaceId}
            issueId={issueId}
            defaultAgentId={defaultAgentId}
            onBusy={(busy) => {
              isBusy.current = busy
            }}
            onClose={() => change(false)}
          />
        )}
      </PopoverContent>
    </Popover>
  )
}
