import { useT } from '@quorvel/core/lib/use-t.ts'
import type { Agent } from '@quorvel/core/types/agent.ts'
import { Dialog, DialogContent, DialogDescription, DialogHeader, DialogTitle } from '@quorvel/ui/components/dialog.tsx'
import { ActorIssuesPanel } from '../../issues/surface/actor-issues-panel.tsx'

interface AgentWorkDialogProps {
  agent: Agent
  open: boolean
  onOpenChange: (open: boolean) => void
}

/** A dialog that lists all issues of an agent. */
export function AgentWorkDialog({ agent, open, onOpenChange }: AgentWorkDialogProps) {
  const { t } = useT('agents')
  return (
    <Dialog open={open} onOpenChange={onOpenChange}>
      <DialogContent className="flex h-[min(85dvh,52rem)] flex-col gap-0 overflow-hidden p-0 sm:max-w-5xl">
        <DialogHeader className="flex-none border-b border-border px-5 py-4">
          <DialogTitle>{t(($) => $.tabs.work)}</DialogTitle>
          <DialogDescription className="truncate">{agent.name}</DialogDescription>
        </DialogHeader>
        <div className="flex min-h-0 flex-1 flex-col">
          <ActorIssuesPanel actorType="agent" actorId={agent.id} />
        </div>
      </DialogContent>
    </Dialog>
  )
}
