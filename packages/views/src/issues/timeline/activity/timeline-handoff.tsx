import { useActorName } from '@quorvel/core/actors/use-actor-name.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { ActorType } from '@quorvel/core/types/actor.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { CornerDownRight } from 'lucide-react'
import { useState } from 'react'
import { ActorAvatar } from '../../../actors/actor-avatar.tsx'
import { BriefBlock } from '../../../workflows/brief-block.tsx'

/** Shows to whom a workflow handed the issue on a status change, with the brief that it gave. */
export function TimelineHandoff({ details = {} }: { details: Record<string, unknown> | undefined }) {
  const { t } = useT('issues')
  const { getActorName } = useActorName()
  const [isOpen, setOpen] = useState(false)
  const { handoff_to_type: type, handoff_to_id: id, handoff_note: note, handoff_run: run } = details
  if (typeof type !== 'string' || typeof id !== 'string' || !type || !id) return null
  const name = getActorName(type, id)
  const avatar = <ActorAvatar actorType={type as ActorType} actorId={id} size="xs" profileLink={false} />
  return (
    <div className="pr-4 pl-[52px] text-label font-normal text-muted-foreground">
      <p className="flex h-7 items-center gap-1.5">
        <CornerDownRight size={14} className="text-faint-foreground" />
        {t(($) => $.workflows.timeline.handed_to)}
        {avatar}
        <span className="font-medium text-foreground">{name}</span>
        {type === 'member' ? (
          <span className="text-faint-foreground">{t(($) => $.workflows.timeline.member_no_run)}</span>
        ) : (
          run === 'true' && (
            <>
              <span className="text-faint-foreground">{t(($) => $.workflows.timeline.run_started)}</span>
              {typeof note === 'string' && note && (
                <Button variant="ghost" size="xs" aria-expanded={isOpen} onClick={() => setOpen(!isOpen)}>
                  {isOpen ? t(($) => $.workflows.timeline.hide_brief) : t(($) => $.workflows.timeline.show_brief)}
                </Button>
              )}
            </>
          )
        )}
      </p>
      {isOpen && (
        <div className="flex flex-col gap-1.5 pb-2">
          <p className="flex items-center gap-1.5 text-caption">
            {avatar}
            <span className="font-medium text-foreground">{name}</span>
            {t(($) => $.workflows.timeline.brief_header)}
          </p>
          <BriefBlock brief={String(note)} />
        </div>
      )}
    </div>
  )
}
