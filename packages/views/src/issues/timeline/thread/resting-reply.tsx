import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Mic, Paperclip } from 'lucide-react'
import { ActorAvatar } from '../../../actors/actor-avatar.tsx'
import { useVoiceAvailable } from '../../../voice/composer-voice.ts'
import { composerBox } from '../../../editor/composer/composer-box.tsx'

interface RestingReplyProps {
  userId: string
  /** Called when the user is about to write a reply or attach a file. */
  onWake: () => void
  onFocus: () => void
}

/**
 * Placeholder that looks like the empty reply box of a thread. The real one reads drafts, agents and quick actions,
 * which most threads on a page never need.
 */
export function RestingReply({ userId, onWake, onFocus }: RestingReplyProps) {
  const { t } = useT('issues')
  const tools = useVoiceAvailable() ? [Paperclip, Mic] : [Paperclip]
  return (
    <div className="flex items-start gap-3" onPointerMove={onWake} onDragEnter={onWake}>
      <ActorAvatar actorType="member" actorId={userId} size="md" profileLink={false} className="mt-1.5" />
      <div className={cn(composerBox, 'min-w-0 flex-1 py-1.5')}>
        <div className="flex items-center gap-2">
          <div className="min-w-0 flex-1">
            <textarea
              rows={1}
              readOnly
              aria-label={t(($) => $.reply.placeholder)}
              placeholder={t(($) => $.reply.placeholder)}
              onFocus={onFocus}
              className="written-content block field-sizing-content w-full resize-none bg-transparent outline-none placeholder:text-faint-foreground"
            />
          </div>
          <span aria-hidden className="-mr-1.5 flex flex-none text-muted-foreground">
            {tools.map((Icon, index) => (
              <span key={index} className="grid size-(--button-height-xs) place-items-center">
                <Icon size={14} />
              </span>
            ))}
          </span>
        </div>
      </div>
    </div>
  )
}
