import { useActorName } from '@quorvel/core/actors/use-actor-name.ts'
import type { Autopilot } from '@quorvel/core/api/endpoints/autopilots.ts'
import { useUpdateAutopilot } from '@quorvel/core/autopilots/autopilot-mutations.ts'
import { autopilotDetailOptions } from '@quorvel/core/autopilots/autopilot-queries.ts'
import { mergeSet } from '@quorvel/core/drafts/merge-edit.ts'
import { useMergedDraft } from '@quorvel/core/drafts/use-merged-draft.ts'
import { useReportOnLeave } from '@quorvel/core/drafts/use-report-on-leave.ts'
import { toggled } from '@quorvel/core/lib/toggled.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { useQueryClient } from '@tanstack/react-query'
import { useRef } from 'react'
import { toast } from 'sonner'
import { ActorAvatar } from '../../actors/actor-avatar.tsx'
import { MemberListPicker } from '../pickers/member-list-picker.tsx'

const MAX_AVATARS = 4

/** Returns only members. Other kinds of subscribers are neither shown nor saved. */
export const subscriberIdsOf = ({ subscribers }: Autopilot): string[] =>
  subscribers.filter(({ user_type }) => user_type === 'member').map(({ user_id }) => user_id)

/** Selects who follows an autopilot's issues. Saves when the list closes or the person leaves the page. */
export function SubscribersProperty({ autopilot, canWrite }: { autopilot: Autopilot; canWrite: boolean }) {
  const { t } = useT('autopilots')
  const { mutateAsync: update } = useUpdateAutopilot()
  const client = useQueryClient()
  const current = autopilotDetailOptions(useWorkspaceId(), autopilot.id)
  const saved = subscriberIdsOf(autopilot)
  const { draft: ids, isEdited, edit, save } = useMergedDraft<readonly string[]>(saved, mergeSet)
  const sent = useRef<typeof ids>(undefined)
  const saveOnce = () => {
    // Leaving the page can call this twice before the next render.
    if (!isEdited || ids === sent.current) return
    sent.current = ids
    // Uses `mutateAsync`, because the callbacks of `mutate` aren't called if the page is left before the answer.
    save(
      (merged) =>
        update({ id: autopilot.id, subscribers: merged.map((user_id) => ({ user_type: 'member', user_id })) }),
      async () => subscriberIdsOf((await client.fetchQuery(current)).autopilot),
    ).catch(() => {
      edit(() => saved)
      toast.error(t(($) => $.dialog.toast_update_failed))
    })
  }
  // A shortcut can leave the page while the list is open. `onOpenChange` isn't called then.
  useReportOnLeave(saveOnce)
  if (!canWrite) return <SubscriberNames ids={saved} />
  return (
    <MemberListPicker
      align="end"
      selectedIds={ids}
      onPick={(id) => edit((before) => toggled(before, id))}
      onOpenChange={(open) => !open && saveOnce()}
      trigger={<SubscriberNames ids={ids} />}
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
