/*
 * Renders the dialog for creating a squad and runs the creation. The component only lays out
 * fields; a hook holds their state, derives whether the form may be sent, and performs the
 * request. Choosing a leader also edits the list of further members, so the two cannot name the
 * same agent at that moment. A creation can succeed while single members are refused: those become
 * warnings, and the dialog still closes and leads to the new squad. Only a failed creation leaves
 * the form open with its input.
 */
import { agentListOptions } from '@quorvel/core/agents/agent-list.ts'
import { useFailureText } from '@quorvel/core/api/use-failure-text.ts'
import { useAuthStore } from '@quorvel/core/auth/auth-store.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { isImeComposing } from '@quorvel/core/shortcuts/shortcut-target.ts'
import { useCreateSquad } from '@quorvel/core/squads/create-squad.ts'
import type { Agent } from '@quorvel/core/types/agent.ts'
import type { Member } from '@quorvel/core/types/workspace.ts'
import { memberListOptions } from '@quorvel/core/workspace/members.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { Dialog, DialogContent, DialogFooter, DialogHeader, DialogTitle } from '@quorvel/ui/components/dialog.tsx'
import { Field, FieldLabel } from '@quorvel/ui/components/field.tsx'
import { Input } from '@quorvel/ui/components/input.tsx'
import { Textarea } from '@quorvel/ui/components/textarea.tsx'
import { useIsClosed } from '@quorvel/ui/hooks/use-on-closed.ts'
import { useQuery } from '@tanstack/react-query'
import { useId, useMemo, useRef, useState } from 'react'
import { toast } from 'sonner'
import { AvatarUploadControl } from '../../actors/avatar-upload/avatar-upload-control.tsx'
import { CharCounter } from '../../agents/components/char-counter.tsx'
import type { ModalProps } from '../../modals/modal-props.ts'
import { useNavigationActions } from '../../navigation/navigation-context.tsx'
import { useFailureToast } from '../../platform/use-failure-toast.ts'
import { AdditionalMembersPicker, type PickedMember } from './additional-members-picker.tsx'
import { LeaderPicker } from './leader-picker.tsx'

/**
 * Compared with the trimmed length in code points, so exactly 255 is still accepted and 256 is
 * not.
 */
const MAX_DESCRIPTION = 255
const AVATAR_SIZE = 64
/**
 * Shared constants serve as defaults while the queries have no data. A fresh [] in each render
 * would change the dependency of the agents memo every time.
 */
const noAgents: Agent[] = []
const noMembers: Member[] = []

export default function CreateSquadModal({ open, onClose, onOpenChangeComplete }: ModalProps) {
  const { t } = useT('modals')
  const form = useCreateSquadForm(onClose)
  const { agents, members, currentUserId, leaderId, picked, isCreating } = form
  const [nameId, descriptionId] = [useId(), useId()]
  // Handed to the dialog as its initial focus, so typing can start in the name at once.
  const nameField = useRef<HTMLInputElement>(null)
  return (
    <Dialog open={open} onOpenChange={(isOpen) => !isOpen && onClose()} onOpenChangeComplete={onOpenChangeComplete}>
      <DialogContent initialFocus={nameField} className="max-h-[calc(100%-2rem)] overflow-y-auto sm:max-w-lg">
        <DialogHeader>
          <DialogTitle>{t(($) => $.create_squad.title)}</DialogTitle>
        </DialogHeader>
        <div className="flex gap-4">
          <AvatarUploadControl
            variant="squad"
            size={AVATAR_SIZE}
            value={form.avatarUrl}
            name={form.name}
            onUploaded={form.setAvatarUrl}
            onClear={() => form.setAvatarUrl(null)}
          />
          <div className="flex min-w-0 flex-1 flex-col gap-4">
            <Field>
              <FieldLabel htmlFor={nameId}>{t(($) => $.create_squad.name_label)}</FieldLabel>
              <Input
                id={nameId}
                ref={nameField}
                value={form.name}
                placeholder={t(($) => $.create_squad.name_placeholder)}
                onValueChange={form.setName}
                onKeyDown={(event) => {
                  // An Enter that confirms an input method's composition belongs to the text being
                  // typed and must not send the form.
                  if (event.key !== 'Enter' || isImeComposing(event.nativeEvent)) return
                  event.preventDefault()
                  // The shortcut skips the disabled state of the button, so it relies on create
                  // checking canCreate itself.
                  form.create()
                }}
              />
            </Field>
            <Field>
              <FieldLabel htmlFor={descriptionId}>{t(($) => $.create_squad.description_label)}</FieldLabel>
              <Textarea
                id={descriptionId}
                rows={3}
                aria-invalid={form.isTooLong || undefined}
                value={form.description}
                placeholder={t(($) => $.create_squad.description_placeholder)}
                className="resize-y"
                onChange={({ target }) => form.setDescription(target.value)}
              />
              <CharCounter length={form.length} max={MAX_DESCRIPTION} />
            </Field>
          </div>
        </div>
        <LeaderPicker agents={agents} currentUserId={currentUserId} value={leaderId} onChange={form.setLeader} />
        <AdditionalMembersPicker
          {...{ agents, members, currentUserId, leaderId }}
          value={picked}
          onChange={form.setPicked}
        />
        <DialogFooter>
          <Button variant="outline" onClick={onClose}>
            {t(($) => $.create_squad.cancel)}
          </Button>
          <Button loading={isCreating} disabled={!form.canCreate} onClick={form.create}>
            {isCreating ? t(($) => $.create_squad.submitting) : t(($) => $.create_squad.submit)}
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  )
}

/**
 * Keeps the form's state and turns it into one request. Text is stored as typed and trimmed only
 * for checks and sending, so a space at the end of the field does not vanish while the user is
 * still writing.
 */
function useCreateSquadForm(onClose: () => void) {
  const { t } = useT('modals')
  const failureText = useFailureText()
  const showFailure = useFailureToast()
  const { push } = useNavigationActions()
  const isClosed = useIsClosed()
  const paths = useWorkspacePaths()
  const ws = useWorkspaceId()
  // The store yields undefined without a user; the pickers expect null for that case.
  const currentUserId = useAuthStore((state) => state.user?.id) ?? null
  const { data: allAgents = noAgents } = useQuery(agentListOptions(ws))
  const { data: members = noMembers } = useQuery(memberListOptions(ws))
  // Archived agents and agents without a runtime can be neither leader nor further member, since
  // both pickers receive this list.
  const agents = useMemo(() => allAgents.filter((agent) => !agent.archived_at && agent.runtime_id), [allAgents])
  const { mutateAsync: createSquad } = useCreateSquad<PickedMember>()

  const [name, setName] = useState('')
  const [description, setDescription] = useState('')
  const [avatarUrl, setAvatarUrl] = useState<string | null>(null)
  // The empty text means that no leader is chosen yet, which blocks creation.
  const [leaderId, setLeaderId] = useState('')
  const [picked, setPicked] = useState<readonly PickedMember[]>([])
  const [isCreating, setCreating] = useState(false)
  // Array.from splits by code point, not by UTF-16 unit: "🦊" counts as 1 here, while its string
  // length is 2.
  const { length } = Array.from(description.trim())
  const isTooLong = length > MAX_DESCRIPTION
  // A name of spaces only counts as empty. Including isCreating keeps the form from being sent
  // again while a request is running.
  const canCreate = name.trim() !== '' && leaderId !== '' && !isTooLong && !isCreating

  const create = async () => {
    // Both the button and the Enter key end up here, so this is the check that holds for the two
    // of them.
    if (!canCreate) return
    setCreating(true)
    try {
      // An empty description or avatar is spread as nothing, so its key is absent from the request
      // instead of being sent empty.
      const about = description.trim()
      const { squad, refused } = await createSquad({
        squad: {
          name: name.trim(),
          leader_id: leaderId,
          ...(about && { description: about }),
          ...(avatarUrl && { avatar_url: avatarUrl }),
        },
        members: picked,
      })
      // Refused members do not reject the call, because the squad already exists by then. With
      // three picks and one refusal, one warning appears and the success steps below still run.
      for (const { member, error } of refused)
        toast.warning(
          t(($) => $.create_squad.toast_member_add_failed, {
            name: member.name,
            error: failureText(error, 'unknown error'),
          }),
        )
      onClose()
      toast.success(t(($) => $.create_squad.toast_created))
      // The request may take a while, so the ref is read now instead of using a value captured
      // when the request began. If it reports closed, the user is not pulled away to the squad's
      // page.
      if (!isClosed.current) push(paths.squadDetail(squad.id))
    } catch (error) {
      showFailure(
        error,
        t(($) => $.create_squad.toast_failed),
      )
      // Reset only after a failure, so the user can try again. After a success the form stays
      // blocked while the dialog goes away.
      setCreating(false)
    }
  }
  return {
    currentUserId,
    agents,
    members,
    name,
    setName,
    description,
    setDescription,
    /** The length of the description. */
    length,
    isTooLong,
    avatarUrl,
    setAvatarUrl,
    leaderId,
    /** Removes the new leader from the further members. */
    setLeader: (id: string) => {
      // The type is compared as well as the id, so a person whose id equals that of the agent
      // stays picked. The updater form works on the latest picks.
      setLeaderId(id)
      setPicked((held) => held.filter((member) => member.member_type !== 'agent' || member.member_id !== id))
    },
    picked,
    setPicked,
    isCreating,
    canCreate,
    // Drops the promise so that the handlers get a function returning nothing; failures of the
    // request are already handled inside.
    create: () => void create(),
  }
}
