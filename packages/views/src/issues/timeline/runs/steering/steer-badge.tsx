import { useActorName } from '@quorvel/core/actors/use-actor-name.ts'
import { commentSupplementReceipts } from '@quorvel/core/issues/timeline/comment-runs.ts'
import { useLocale, useT } from '@quorvel/core/lib/use-t.ts'
import type { SupplementReceipt, TimelineEntry } from '@quorvel/core/types/comment.ts'
import { CornerDownRight } from 'lucide-react'
import { formatAgentNames } from './format-agent-names.ts'
import { useReceiptAgentName } from './use-receipt-agent-name.ts'

/** Names the agents whose running turns received a comment. */
export function SteerBadge({ issueId, entry }: { issueId: string; entry: TimelineEntry }) {
  const locale = useLocale()
  const { getActorName } = useActorName()
  const receipts = commentSupplementReceipts(entry)
  if (receipts.length === 0) return null
  const agentIds = receipts.flatMap(({ agent_id }) => agent_id ?? [])
  if (agentIds.length < receipts.length) return <SingleAgentBadge issueId={issueId} receipt={receipts[0]!} />
  return (
    <Badge
      names={formatAgentNames(
        locale,
        agentIds.map((id) => getActorName('agent', id)),
      )}
    />
  )
}

const SingleAgentBadge = ({ issueId, receipt }: { issueId: string; receipt: SupplementReceipt }) => (
  <Badge names={useReceiptAgentName(issueId, receipt).name} />
)

function Badge({ names }: { names: string }) {
  const { t } = useT('issues')
  return (
    <span className="flex min-w-0 shrink-9999 items-center gap-1 text-caption text-muted-foreground">
      <CornerDownRight size={12} aria-hidden className="flex-none" />
      <span className="truncate">{t(($) => $.inline_run.steer_badge, { names })}</span>
    </span>
  )
}
