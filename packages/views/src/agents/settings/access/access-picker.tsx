import { useT } from '@quorvel/core/lib/use-t.ts'
import type { Agent } from '@quorvel/core/types/agent.ts'
import type { Member } from '@quorvel/core/types/workspace.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { Checkbox } from '@quorvel/ui/components/checkbox.tsx'
import { RadioGroup } from '@quorvel/ui/components/radio-group.tsx'
import { RadioOption } from '@quorvel/ui/components/radio-option.tsx'
import { Globe, Lock, TriangleAlert, Users, type LucideIcon } from 'lucide-react'
import { useEffect, useEffectEvent, useState } from 'react'
import { ActorAvatar } from '../../../actors/actor-avatar.tsx'
import {
  accessChangeOf,
  isSameAccess,
  selectedTargetIds,
  storedAccess,
  type AccessChange,
  type AccessChoiceValue,
  type AccessDraft,
} from './access-change.ts'

export interface AccessPickerProps {
  /** As stored. */
  permissionMode: Agent['permission_mode']
  invocationTargets: Agent['invocation_targets']
  members: readonly Member[]
  /** Always has access, and so isn't offered. */
  ownerId: string | null | undefined
  canEdit?: boolean
  /** The agent acts through connected apps. */
  hasComposioAllowlist?: boolean
  onDirtyChange?: (dirty: boolean) => void
  /** Given once a scope was chosen: what would be saved now, even if it equals what is stored. */
  onReadyChange?: (change: AccessChange | undefined) => void
  /** Saves the choice. The caller reports failures. */
  onChange?: (change: AccessChange) => Promise<unknown>
  /** The dialog around it saves, by way of `onReadyChange`. */
  hideFooter?: boolean
}

/** Who besides its owner can give an agent work. A choice only takes effect once it is saved. */
export function AccessPicker({ canEdit = true, ...props }: AccessPickerProps) {
  return canEdit ? <EditedAccess {...props} /> : <AccessSummary {...props} />
}

const SUMMARY_ICONS: Record<AccessChoiceValue, LucideIcon> = { private: Lock, workspace: Globe, members: Users }

function AccessSummary({ permissionMode, invocationTargets }: AccessPickerProps) {
  const { t } = useT('agents')
  const { scope, memberIds } = storedAccess({
    permission_mode: permissionMode,
    invocation_targets: invocationTargets,
  })
  const Icon = SUMMARY_ICONS[scope]
  const count = memberIds.length
  const label = {
    private: t(($) => $.access.scope_labels.owner_only),
    workspace: t(($) => $.access.scope_labels.workspace),
    members: count > 0 ? t(($) => $.access.trigger_members_count, { count }) : t(($) => $.access.trigger_members_empty),
  }[scope]
  return (
    <div className="px-4 py-3">
      <p className="flex items-center gap-2">
        <Icon size={16} aria-hidden className="flex-none text-muted-foreground" />
        {label}
      </p>
      <p className="mt-1 text-caption text-muted-foreground">{t(($) => $.access.owner_only_readonly)}</p>
    </div>
  )
}

function EditedAccess({
  permissionMode,
  invocationTargets,
  members,
  ownerId,
  hasComposioAllowlist = false,
  onDirtyChange,
  onReadyChange,
  onChange,
  hideFooter = false,
}: AccessPickerProps) {
  const { t } = useT('agents')
  const { t: ofCommon } = useT('common')
  const stored = storedAccess({ permission_mode: permissionMode, invocation_targets: invocationTargets })
  const storedKey = JSON.stringify(stored)
  const [draft, setDraft] = useState<AccessDraft>(stored)
  const [followed, setFollowed] = useState(storedKey)
  // Also after a save, and after one that has failed.
  if (followed !== storedKey) {
    setFollowed(storedKey)
    setDraft(stored)
  }
  const [hasChosen, setChosen] = useState(false)
  const [isSaving, setSaving] = useState(false)

  const change = accessChangeOf(draft, selectedTargetIds(invocationTargets, 'team'))
  const isDirty = !isSameAccess(draft, stored)
  const tellDirty = useEffectEvent((dirty: boolean) => onDirtyChange?.(dirty))
  useEffect(() => {
    tellDirty(isDirty)
    return () => tellDirty(false)
  }, [isDirty])
  const readyKey = hasChosen && change ? JSON.stringify(change) : undefined
  const tellReady = useEffectEvent((key: string | undefined) =>
    onReadyChange?.(key === undefined ? undefined : (JSON.parse(key) as AccessChange)),
  )
  useEffect(() => tellReady(readyKey), [readyKey])

  const save = async () => {
    if (!onChange || !change || isSaving) return
    setSaving(true)
    try {
      await onChange(change)
    } catch {
      // Already reported, and the stored access is back.
    } finally {
      setSaving(false)
    }
  }
  const others = members.filter(({ user_id }) => user_id !== ownerId)
  const isMissingMember = draft.scope === 'members' && draft.memberIds.length === 0
  return (
    <div>
      <RadioGroup
        aria-label={t(($) => $.access.tooltip)}
        value={draft.scope}
        // Not only on a change: a batch can be given the choice that is already marked.
        onClick={() => setChosen(true)}
        onValueChange={(scope) => {
          setChosen(true)
          setDraft({ ...draft, scope })
        }}
        className="gap-0 [&>:not(:last-child)]:border-b"
      >
        <AccessChoice
          value="private"
          icon={Lock}
          title={t(($) => $.access.private_title)}
          description={t(($) => $.access.private_desc)}
        />
        <AccessChoice
          value="workspace"
          icon={Globe}
          title={t(($) => $.access.workspace_title)}
          description={t(($) => $.access.workspace_desc)}
        />
        <AccessChoice
          value="members"
          icon={Users}
          title={t(($) => $.access.members_title)}
          description={t(($) => $.access.members_desc)}
        />
      </RadioGroup>
      {draft.scope === 'members' && (
        <div className="border-t border-border px-4 py-2">
          {others.length === 0 ? (
            <p className="py-1 text-label font-normal text-muted-foreground">{t(($) => $.access.members_empty)}</p>
          ) : (
            <ul className="-mx-2 max-h-56 overflow-y-auto">
              {others.map(({ user_id, name }) => (
                <li key={user_id}>
                  <MemberChoice
                    userId={user_id}
                    name={name}
                    checked={draft.memberIds.includes(user_id)}
                    onChange={(checked) =>
                      setDraft({
                        ...draft,
                        memberIds: checked
                          ? [...draft.memberIds, user_id]
                          : draft.memberIds.filter((id) => id !== user_id),
                      })
                    }
                  />
                </li>
              ))}
            </ul>
          )}
          {isMissingMember && (
            <p role="alert" className="py-1 text-caption text-destructive">
              {t(($) => $.access.shared_target_required)}
            </p>
          )}
        </div>
      )}
      {hasComposioAllowlist && stored.scope === 'private' && draft.scope !== 'private' && (
        <p className="flex gap-2 border-t border-border bg-warning-wash px-4 py-2.5 text-label font-normal">
          <TriangleAlert size={14} aria-hidden className="mt-0.5 flex-none text-warning" />
          {t(($) => $.access.composio_switch_hint)}
        </p>
      )}
      {!hideFooter && (
        <div className="flex justify-end border-t border-border px-3 py-2">
          <Button
            size="sm"
            loading={isSaving}
            disabled={!onChange || !change || !isDirty || isSaving}
            onClick={() => void save()}
          >
            {ofCommon(($) => $.save)}
          </Button>
        </div>
      )}
    </div>
  )
}

interface AccessChoiceProps {
  value: AccessChoiceValue
  icon: LucideIcon
  title: string
  description: string
}

const AccessChoice = ({ value, icon: Icon, title, description }: AccessChoiceProps) => (
  <RadioOption
    value={value}
    title={title}
    hint={description}
    icon={<Icon size={16} aria-hidden className="mt-0.5 flex-none text-muted-foreground" />}
    className="rounded-none px-4 py-2.5"
  />
)

interface MemberChoiceProps {
  userId: string
  name: string
  checked: boolean
  onChange: (checked: boolean) => void
}

const MemberChoice = ({ userId, name, checked, onChange }: MemberChoiceProps) => (
  <label className="flex h-8 cursor-pointer items-center gap-2.5 rounded-sm px-2 hover:bg-surface-hover">
    <Checkbox checked={checked} onCheckedChange={onChange} />
    <ActorAvatar actorType="member" actorId={userId} size="sm" profileLink={false} />
    <span className="truncate">{name}</span>
  </label>
)
