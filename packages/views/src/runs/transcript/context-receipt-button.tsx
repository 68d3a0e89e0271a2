/*
 * Fetches the context receipt of a task and offers it in a popover behind an icon button. The icon
 * takes the warning color if the receipt has at least one warning, so a problem can be seen
 * without opening the popover.
 */
import { taskContextReceiptOptions } from '@quorvel/core/issues/queries/agent-work.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { Popover, PopoverContent, PopoverTrigger } from '@quorvel/ui/components/popover.tsx'
import { useQuery } from '@tanstack/react-query'
import { Layers } from 'lucide-react'
import { receiptWarnings } from './context-receipt.ts'
import { ContextReceiptView } from './context-receipt-view.tsx'

interface ContextReceiptButtonProps {
  taskId: string
  /** The receipt is only fetched while this is true. */
  open: boolean
}

/** Shows the context that the agent received at the start. Hidden if the run has no receipt. */
export function ContextReceiptButton({ taskId, open }: ContextReceiptButtonProps) {
  const { t } = useT('agents')
  const ws = useWorkspaceId()
  // Waits for both ids, since a request without a workspace or task can't be answered.
  const { data } = useQuery({ ...taskContextReceiptOptions(ws, taskId), enabled: open && ws !== '' && taskId !== '' })
  const receipt = data?.receipt
  // Also covers the time before the first response and a failed first request: the button appears
  // only once there is a receipt to show.
  if (!receipt) return null
  return (
    <Popover>
      <PopoverTrigger
        render={
          <IconButton
            label={t(($) => $.transcript.context_receipt_title)}
            tooltipSide="bottom"
            className={cn(receiptWarnings(receipt).length > 0 ? 'text-warning' : 'text-muted-foreground')}
          >
            <Layers />
          </IconButton>
        }
      />
      <PopoverContent align="end" className="w-[36rem] overflow-y-auto p-4">
        <ContextReceiptView receipt={receipt} />
      </PopoverContent>
    </Popover>
  )
}
