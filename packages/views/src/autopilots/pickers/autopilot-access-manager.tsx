/*
 * Lists the collaborators of an autopilot and grants or revokes access through two mutations. No
 * copy of the list is kept: rows and hidden picker entries both derive from `collaborators`, so a
 * change becomes visible once the parent passes a new list. Both actions go through `tell`, which
 * reports how the request ended.
 */
import { useActorName } from '@quorvel/core/actors/use-actor-name.ts'
import { useGrantAutopilotAccess, useRevokeAutopilotAccess } from '@quorvel/core/autopilots/autopilot-mutations.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { UsersRound, X } from 'lucide-react'
import { useMemo } from 'react'
import { toast } from 'sonner'
import { ActorAvatar } from '../../actors/actor-avatar.tsx'
import { ObjectSectionEmpty } from '../../layout/object-page/object-section.tsx'
import { useReportedChange } from '../../platform/use-reported-change.ts'
import { AddMemberButton, addMemberClass, MemberListPicker } from './member-list-picker.tsx'

interface AutopilotAccessManagerProps {
  autopilotId: string
  /**
   * People who have been given access. The owner isn't expected among them, and the note below the
   * list covers that case.
   */
  collaborators: readonly { user_id: string }[]
}

/** Selects who can edit an autopilot in addition to its owner. Each change is saved immediately. */
export function AutopilotAccessManager({ autopilotId, collaborators }: AutopilotAccessManagerProps) {
  const { t } = useT('autopilots')
  const report = useReportedChange()
  const { getMemberName } = useActorName()
  const { mutateAsync: grant } = useGrantAutopilotAccess()
  // One mutation serves all rows, so while a revocation is pending every remove button is
  // disabled, not just the one that was clicked. Granting stays possible meanwhile.
  const { mutateAsync: revoke, isPending: isRevoking } = useRevokeAutopilotAccess()
  // Memoized because the picker uses this array as a dependency when it filters its members. A new
  // array on each render would make it filter again each time.
  const memberIds = useMemo(() => collaborators.map(({ user_id }) => user_id), [collaborators])

  // Takes a promise, not a function, so the request has already started when this is called. The
  // callers discard the result with `void`, which means that a failure has to be dealt with in
  // here.
  const tell = async (change: Promise<unknown>, doneText: string) => {
    // The wrapper only hands over the running promise. Calling it again would wait for the same
    // request and not send another one.
    const isDone = await report(
      () => change,
      t(($) => $.access.toast_failed),
    )
    // The success message must wait for the result. Showing it on the click would also announce
    // changes that the server refused.
    if (isDone) toast.success(doneText)
  }
  return (
    <div className="flex flex-col gap-2">
      <div className="flex items-center justify-between gap-2">
        <span className="text-caption text-muted-foreground">{t(($) => $.access.current_label)}</span>
        <MemberListPicker
          align="end"
          closesOnPick
          hiddenIds={memberIds}
          searchPlaceholder={t(($) => $.access.search_placeholder)}
          onPick={(userId) =>
            void tell(
              grant({ autopilotId, userId }),
              t(($) => $.access.toast_granted),
            )
          }
          triggerRender={<button type="button" className={addMemberClass} />}
          trigger={<AddMemberButton label={t(($) => $.access.add)} />}
        />
      </div>
      {memberIds.length === 0 ? (
        <ObjectSectionEmpty icon={UsersRound} description={t(($) => $.access.empty)} />
      ) : (
        <ul className="flex flex-col">
          {memberIds.map((userId) => (
            <li key={userId} className="flex h-8 items-center gap-2">
              <ActorAvatar actorType="member" actorId={userId} size="xs" profileLink={false} />
              <span className="min-w-0 flex-1 truncate">{getMemberName(userId)}</span>
              <IconButton
                size="icon-xs"
                label={t(($) => $.access.remove_tooltip)}
                disabled={isRevoking}
                onClick={() =>
                  void tell(
                    revoke({ autopilotId, userId }),
                    t(($) => $.access.toast_revoked),
                  )
                }
              >
                <X />
              </IconButton>
            </li>
          ))}
        </ul>
      )}
      <p className="text-caption text-muted-foreground">{t(($) => $.access.owner_note)}</p>
    </div>
  )
}
