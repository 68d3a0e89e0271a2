import { useActorName } from '@quorvel/core/actors/use-actor-name.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Check, CornerDownRight } from 'lucide-react'
import { firstLine } from '../../../runs/transcript/trace-event-text.ts'
import { descriptionPreview } from '../../chips/description-preview.ts'
import type { DeliveredSteer } from './delivered-steers.ts'

/** A delivered comment among the steps of its run. */
export function InlineSteer({ steer: { actorType, actorId, content } }: { steer: DeliveredSteer }) {
  const { t } = useT('issues')
  const { getActorName } = useActorName()
  return (
    <div
      title={content}
      className="my-1 flex h-7 items-center gap-2 rounded-sm bg-brand-wash px-2 text-label font-normal"
    >
      <CornerDownRight size={14} aria-hidden className="flex-none text-brand" />
      <span className="min-w-0 flex-1 truncate">
        <span className="font-medium">
          {t(($) => $.inline_run.steer_step, { name: getActorName(actorType, actorId) })}
        </span>
        {' · '}
        {descriptionPreview(firstLine(content))}
      </span>
      <span className="flex flex-none items-center gap-1 text-caption text-success">
        <Check size={14} aria-hidden />
        {t(($) => $.inline_run.steer_step_read)}
      </span>
    </div>
  )
}
