import { useActorName } from '@quorvel/core/actors/use-actor-name.ts'
import type { Autopilot } from '@quorvel/core/api/endpoints/autopilots.ts'
import { useUpdateAutopilot } from '@quorvel/core/autopilots/autopilot-mutations.ts'
import { mergeEdit } from '@quorvel/core/drafts/merge-edit.ts'
import { useReportOnLeave } from '@quorvel/core/drafts/use-report-on-leave.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useRef, useState } from 'react'
import { toast } from 'sonner'
import { ActorAvatar } from '../../actors/actor-avatar.tsx'
import { MemberListPicker, toggledId } from '../pickers/member-list-picker.tsx'

const MAX_AVATARS = 4

/** Returns only members. Other kinds of subscribers are neither shown nor saved. */
export const subscriberIdsOf = ({ subscribers }: Autopilot): string[] =>
  subscribers.filter(({ user_type }) => user_type === 'member').map(({ user_id }) => user_id)

/** Selects who follows an autopilot's issues. Saves when the list closes or the person leaves the page. */
export function SubscribersProperty({ autopilot, canWrite }: { autopilot: Autopilot; canWrite: boolean }) {
  const { t } = useT('autopilots')
  const { mutateAsync: update } = useUpdateAutopilot()
  const saved = subscriberIdsOf(autopilot)
  const [edit, setEdit] = useState<{ base: string[]; mine: string[] }>()
  const sent = useRef<typeof edit>(undefined)
  const shown = edit ? mergeEdit(edit.base, edit.mine, saved) : saved
  const save = () => {
    // Leaving the page can call `save` twice before the next render.
    if (!edit || edit === sent.current) return
    sent.current = edit
    setEdit(undefined)
    if (shown.length === saved.length && shown.every((id) => saved.includes(id))) return
    // Uses `mutateAsync`, because the callbacks of `mutate` aren't called if the page is left before the answer.
    void update({
      id: autopilot.id,
      subscribers: shown.map((user_id) => ({ user_type: 'member', user_id })),
    }).catch(() => toast.error(t(($) => $.dialog.toast_update_failed)))
  }
  // A shortcut can leave the page while the list is open. `onOpenChange` isn't called then.
  useReportOnLeave(save)
  if (!canWrite) return <SubscriberNames ids={saved} />
  return (
    <MemberListPicker
      align="end"
      selectedIds={shown}
      onPick={(id) => setEdit({ base: saved, mine: toggledId(shown, id) })}
      onOpenChange={(open) => !open && save()}
      trigger={<SubscriberNames ids={shown} />}
    />
  )
}

function SubscriberNames({ ids }: { ids: readonly string[] }) {
  const { t } = useT('autopilots')
  const { getMemberName } = useActorName()
  const [first] = ids
  if (!first) return <span className="text-muted-foreground">{t(($) => $.detail.field_subscribers_none)}</span>
  return (
    <>
      <span className="flex flex-none items-center [&>:not(:first-child)]:-ml-1.5">
        {ids.slice(0, MAX_AVATARS).map((id) => (
          <ActorAvatar key={id} actorType="member" actorId={id} size="xs" profileLink={false} />
        ))}
      </span>
      {ids.length === 1 ? (
        <span className="truncate">{getMemberName(first)}</span>
      ) : (
        <span className="tabular-nums">{ids.length}</span>
      )}
    </>
  )
}
