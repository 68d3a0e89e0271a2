import { useActorName } from '@quorvel/core/actors/use-actor-name.ts'
import { useIssueTriggerPreview } from '@quorvel/core/issues/queries/trigger-preview.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { ActorType } from '@quorvel/core/types/actor.ts'
import { ActorAvatar } from '../../actors/actor-avatar.tsx'
import { UnfoldingHint } from './unfolding-hint.tsx'

interface CreateRunHintProps {
  assigneeType?: ActorType | undefined
  assigneeId?: string | undefined
  status: string
}

/** Tells whether an agent will start as soon as the issue is created. */
export function CreateRunHint({ assigneeType, assigneeId, status }: CreateRunHintProps) {
  const { t } = useT('modals')
  const { getActorName } = useActorName()
  const isSquad = assigneeType === 'squad'
  const canRun = (isSquad || assigneeType === 'agent') && Boolean(assigneeId)
  const { isKnown, totalCount, triggers } = useIssueTriggerPreview({
    enabled: canRun,
    isCreate: true,
    ...(canRun && { assigneeType, assigneeId }),
    status,
  })
  const starts = totalCount > 0
  const actor = isSquad
    ? { type: 'squad' as const, id: assigneeId }
    : { type: 'agent' as const, id: (starts && triggers[0]?.agent_id) || assigneeId }
  const name = actor.id ? getActorName(actor.type, actor.id) : ''
  const startText = isSquad
    ? t(($) => $.run_confirm.create_will_start_squad, { name })
    : t(($) => $.run_confirm.create_will_start, { name })
  return (
    <UnfoldingHint shown={canRun && isKnown}>
      {actor.id && canRun && <ActorAvatar actorType={actor.type} actorId={actor.id} size="xs" profileLink={false} />}
      {starts ? startText : t(($) => $.run_confirm.create_parked)}
    </UnfoldingHint>
  )
}
