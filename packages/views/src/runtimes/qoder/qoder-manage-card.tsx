import type { QoderConnection } from '@quorvel/core/api/endpoints/qoder.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { parseActiveAgentsConflict, type AffectedAgent } from '@quorvel/core/runtimes/active-agents-conflict.ts'
import { savedQoderInput } from '@quorvel/core/runtimes/qoder-connection.ts'
import { useDisconnectQoder, useResumeQoder, useStopQoder } from '@quorvel/core/runtimes/qoder-queries.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { useState, type ReactNode } from 'react'
import { toast } from 'sonner'
import { Confirm } from '../../modals/confirm.tsx'
import { useReportedChange } from '../../platform/use-reported-change.ts'
import { useReviewedPlan } from '../access/use-reviewed-plan.ts'
import { QoderSection } from './qoder-section.tsx'

interface ManageCardProps {
  wsId: string
  connection: QoderConnection
  agents: readonly AffectedAgent[]
  onDisconnected: () => void
}

/** Buttons for pausing, resuming and disconnecting the service. */
export function ManageCard({ wsId, connection, agents, onDisconnected }: ManageCardProps) {
  const { t } = useT('runtimes')
  const report = useReportedChange()
  const { mutateAsync: pause, isPending: isPausing } = useStopQoder(wsId)
  const { mutateAsync: resume, isPending: isResuming } = useResumeQoder(wsId)
  const [isConfirmingPause, setConfirmingPause] = useState(false)
  const [isDisconnecting, setDisconnecting] = useState(false)
  const isBusy = isPausing || isResuming

  async function handleResume() {
    if (
      await report(() =>
        resume((saved) =>
          savedQoderInput(
            saved,
            t(($) => $.qoder.cloud_title),
          ),
        ),
      )
    )
      toast.success(t(($) => $.qoder.page.resumed))
  }

  return (
    <QoderSection title={t(($) => $.qoder.page.manage_title)}>
      <div className="-my-2 divided">
        {connection.enabled ? (
          <ManageRow title={t(($) => $.qoder.page.pause_title)} hint={t(($) => $.qoder.page.pause_hint)}>
            <Button variant="outline" size="sm" disabled={isBusy} onClick={() => setConfirmingPause(true)}>
              {t(($) => $.qoder.stop)}
            </Button>
          </ManageRow>
        ) : (
          <ManageRow title={t(($) => $.qoder.page.resume_title)}>
            <Button
              variant="outline"
              size="sm"
              loading={isResuming}
              disabled={isBusy}
              onClick={() => void handleResume()}
            >
              {t(($) => $.qoder.page.resume)}
            </Button>
          </ManageRow>
        )}
        <ManageRow
          title={t(($) => $.qoder.page.disconnect_title)}
          hint={t(($) => $.qoder.page.disconnect_hint)}
          isDestructive
        >
          <Button variant="destructive" size="sm" disabled={isBusy} onClick={() => setDisconnecting(true)}>
            {t(($) => $.qoder.page.disconnect)}
          </Button>
        </ManageRow>
      </div>
      <Confirm
        open={isConfirmingPause}
        onOpenChange={setConfirmingPause}
        title={t(($) => $.qoder.stop_confirm.title)}
        description={
          agents.length > 0
            ? t(($) => $.qoder.stop_confirm.description_agents, { count: agents.length })
            : t(($) => $.qoder.stop_confirm.description)
        }
        cancelLabel={t(($) => $.qoder.stop_confirm.cancel)}
        confirmLabel={t(($) => $.qoder.stop)}
        onConfirm={() => pause()}
      >
        <AgentNames agents={agents} />
      </Confirm>
      <DisconnectQoderDialog
        open={isDisconnecting}
        onOpenChange={setDisconnecting}
        wsId={wsId}
        agents={agents}
        onDisconnected={onDisconnected}
      />
    </QoderSection>
  )
}

interface ManageRowProps {
  title: string
  hint?: string
  isDestructive?: boolean
  children: ReactNode
}

const ManageRow = ({ title, hint, isDestructive = false, children }: ManageRowProps) => (
  <div className="flex items-center gap-4 py-3">
    <div className="min-w-0 flex-1">
      <div className={cn('font-medium', isDestructive && 'text-destructive')}>{title}</div>
      {hint && <div className="text-caption text-pretty text-muted-foreground">{hint}</div>}
    </div>
    {children}
  </div>
)

const AgentNames = ({ agents }: { agents: readonly AffectedAgent[] }) =>
  agents.length > 0 && (
    <ul className="max-h-40 overflow-y-auto rounded-card border border-surface-border px-3 py-1.5">
      {agents.map(({ id, name }) => (
        <li key={id} className="truncate py-1">
          {name}
        </li>
      ))}
    </ul>
  )

interface DisconnectQoderDialogProps extends Omit<ManageCardProps, 'connection'> {
  open: boolean
  onOpenChange: (open: boolean) => void
}

function DisconnectQoderDialog({ open, onOpenChange, wsId, agents, onDisconnected }: DisconnectQoderDialogProps) {
  const { t } = useT('runtimes')
  const { mutateAsync: disconnect } = useDisconnectQoder(wsId)
  const { plan, notice, submit } = useReviewedPlan(open, agents)

  async function confirm() {
    const isDone = await submit(
      () => disconnect(plan.map(({ id }) => id)),
      (error) => {
        const conflict = parseActiveAgentsConflict(error)
        return conflict?.code === 'runtime_delete_plan_changed'
          ? { plan: conflict.activeAgents, notice: t(($) => $.qoder.disconnect_confirm.plan_changed) }
          : null
      },
    )
    if (isDone) onDisconnected()
    return isDone
  }

  return (
    <Confirm
      open={open}
      onOpenChange={onOpenChange}
      title={t(($) => $.qoder.disconnect_confirm.title)}
      description={t(($) => $.qoder.disconnect_confirm.description)}
      cancelLabel={t(($) => $.qoder.disconnect_confirm.cancel)}
      confirmLabel={t(($) => $.qoder.disconnect_confirm.confirm)}
      busyLabel={t(($) => $.qoder.disconnect_confirm.working)}
      destructive
      onConfirm={confirm}
    >
      {plan.length > 0 && (
        <div className="flex flex-col gap-2">
          <p className="text-muted-foreground">
            {t(($) => $.qoder.disconnect_confirm.description_agents, { count: plan.length })}
          </p>
          <AgentNames agents={plan} />
        </div>
      )}
      {notice && (
        <p role="alert" className="text-warning">
          {notice}
        </p>
      )}
    </Confirm>
  )
}
