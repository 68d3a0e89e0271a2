/*
 * Demonstrates avatar upload, reactions, file choice and animated numbers with local state in
 * place of a server. Callbacks from the controls write to that state, and the next render passes
 * the new values back to them. One run counter feeds all four number displays.
 */
import {
  CappedNumberFlow,
  CompactNumberFlow,
  CurrencyNumberFlow,
  DurationNumberFlow,
} from '@quorvel/ui/components/number-flows.tsx'
import { FileUploadButton } from '@quorvel/ui/components/file-upload-button.tsx'
import { ReactionBar } from '@quorvel/ui/components/emoji/reaction-bar.tsx'
import { Button } from '@quorvel/ui/components/button.tsx'
import type { Reaction } from '@quorvel/ui/lib/group-reactions.ts'
import { AvatarUploadControl } from '@quorvel/views/actors/avatar-upload/avatar-upload-control.tsx'
import { useState } from 'react'
import { toast } from 'sonner'
import { GalleryWorkspace } from '../gallery-workspace.tsx'
import { useWords } from '../settings.ts'

const reactions: Reaction[] = [
  { emoji: '👍', actor_type: 'member', actor_id: 'Mira' },
  { emoji: '🎉', actor_type: 'agent', actor_id: 'Atlas' },
  { emoji: '👍', actor_type: 'member', actor_id: 'Ana' },
]
/**
 * The id has to equal the currentUserId given to the reaction bar, otherwise toggling would change
 * entries the bar does not count as the user's own.
 */
const me = { actor_type: 'member', actor_id: 'Ana' }

/** Avatars, reactions, a file button and animated numbers. */
export function People() {
  const words = useWords()
  const [given, setGiven] = useState(reactions)
  const [avatar, setAvatar] = useState<string | null>('emoji:🦊')
  // All four numbers derive from this value. At 97 they receive 97, 121.25, 13289 and 485 seconds;
  // one click adds 4 and gives 101, 126.25, 13837 and 505 seconds.
  const [runs, setRuns] = useState(97)
  const toggle = (emoji: string) => {
    // Drops the user's own entry for this emoji and keeps the rest, including the same emoji from
    // other people.
    const others = given.filter((one) => one.emoji !== emoji || one.actor_id !== me.actor_id)
    // A shorter list means an entry was removed, so the reaction is withdrawn; equal length means
    // there was none, so one is added. With the starting data, 👍 goes from three entries to two,
    // whereas 🎉 removes nothing and grows the list to four.
    setGiven(others.length < given.length ? others : [...given, { emoji, ...me }])
  }
  return (
    <GalleryWorkspace>
      <div className="flex flex-wrap items-center gap-x-10 gap-y-6">
        <AvatarUploadControl
          variant="agent"
          name="Fern"
          value={avatar}
          textIconEnabled
          onEmojiSelected={setAvatar}
          onUploaded={setAvatar}
          onClear={() => setAvatar(null)}
        />
        <AvatarUploadControl name="Mira Halvorsen" value={null} size={40} onUploaded={() => {}} />
        <ReactionBar reactions={given} currentUserId="Ana" onToggle={toggle} getActorName={(_, id) => id} />
        <FileUploadButton multiple onSelect={({ name }) => toast(name)} />
        <div className="flex items-center gap-6 text-title">
          <CappedNumberFlow value={runs} />
          <CurrencyNumberFlow value={runs * 1.25} />
          <CompactNumberFlow value={runs * 137} />
          <DurationNumberFlow seconds={runs * 5} lessThanMinuteLabel="< 1m" />
          <Button variant="outline" size="sm" onClick={() => setRuns(runs + 4)}>
            {words.start}
          </Button>
        </div>
      </div>
    </GalleryWorkspace>
  )
}
