import { useT } from '@quorvel/core/lib/use-t.ts'
import type { Agent } from '@quorvel/core/types/agent.ts'
import type { Member } from '@quorvel/core/types/workspace.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { Globe, Lock, TriangleAlert, Users, type LucideIcon } from 'lucide-react'
import { useEffect, useEffectEvent, useState } from 'react'
import {
  accessChangeOf,
  isSameAccess,
  selectedTargetIds,
  storedAccess,
  type AccessChange,
  type AccessChoiceValue,
  type AccessDraft,
} from './access-change.ts'
import { AccessScopeChoice } from './access-scope-choice.tsx'

export interface AccessPickerProps {
  /** The stored access settings of the agent. */
  permissionMode: Agent['permission_mode']
  invocationTargets: Agent['invocation_targets']
  members: readonly Member[]
  /** The owner always has access, so the list of members doesn't include them. */
  ownerId: string | null | undefined
  canEdit?: boolean
  /** True if the agent can use connected apps. The form then shows a warning. */
  hasComposioAllowlist?: boolean
  onDirtyChange?: (dirty: boolean) => void
  /** Called with the fields to save after the user has selected a scope, even if they equal the stored ones. */
  onReadyChange?: (change: AccessChange | undefined) => void
  /** Saves the new access settings. The caller must show errors. */
  onChange?: (change: AccessChange) => Promise<unknown>
  /** Hides the save button. For dialogs that save the fields from `onReadyChange` themselves. */
  hideFooter?: boolean
}

/** The form that determines who can give an agent work. Changes only take effect after saving. */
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
  // Resets the form when the stored access changes. This also happens after a save, whether it succeeded or not.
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
      // The caller has already shown the error and restored the stored access.
    } finally {
      setSaving(false)
    }
  }
  const others = members.filter(({ user_id }) => user_id !== ownerId)
  return (
    <div className="overflow-clip">
      <AccessScopeChoice
        label={t(($) => $.access.tooltip)}
        texts={{
          private: { title: t(($) => $.access.private_title), description: t(($) => $.access.private_desc) },
          workspace: { title: t(($) => $.access.workspace_title), description: t(($) => $.access.workspace_desc) },
          members: { title: t(($) => $.access.members_title), description: t(($) => $.access.members_desc) },
        }}
        requiredText={t(($) => $.access.shared_target_required)}
        members={others}
        value={draft}
        onChange={setDraft}
        onChoose={() => setChosen(true)}
      />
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
