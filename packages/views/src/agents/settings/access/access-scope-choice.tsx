import { useT } from '@quorvel/core/lib/use-t.ts'
import type { Member } from '@quorvel/core/types/workspace.ts'
import { Checkbox } from '@quorvel/ui/components/checkbox.tsx'
import { FieldError } from '@quorvel/ui/components/field.tsx'
import { RadioGroup } from '@quorvel/ui/components/radio-group.tsx'
import { RadioOption } from '@quorvel/ui/components/radio-option.tsx'
import { Globe, Lock, Users } from 'lucide-react'
import { ActorAvatar } from '../../../actors/actor-avatar.tsx'
import { WindowedRows } from '../../../windowing/windowed-rows.tsx'
import type { AccessChoiceValue, AccessDraft } from './access-change.ts'

const SCOPES = [
  { scope: 'private', icon: Lock },
  { scope: 'workspace', icon: Globe },
  { scope: 'members', icon: Users },
] as const

interface AccessScopeChoiceProps {
  label: string
  texts: Record<AccessChoiceValue, { title: string; description: string }>
  /** Shown if the scope is "members" but nobody is selected. */
  requiredText: string
  /** The members that can be selected. */
  members: readonly Member[]
  value: AccessDraft
  onChange: (value: AccessDraft) => void
  /** Called when any scope is clicked, even the selected one. */
  onChoose?: () => void
}

/** Radio buttons for who can give an agent work, with a list of members. */
export function AccessScopeChoice({
  label,
  texts,
  requiredText,
  members,
  value,
  onChange,
  onChoose,
}: AccessScopeChoiceProps) {
  const { t } = useT('agents')
  const { scope: chosen, memberIds } = value
  return (
    <>
      <RadioGroup
        aria-label={label}
        value={chosen}
        onClick={onChoose}
        onValueChange={(scope) => {
          onChoose?.()
          onChange({ ...value, scope })
        }}
        className="gap-0 [&>:not(:last-child)]:border-b"
      >
        {SCOPES.map(({ scope, icon: Icon }) => (
          <RadioOption
            key={scope}
            value={scope}
            title={texts[scope].title}
            hint={texts[scope].description}
            icon={<Icon size={16} aria-hidden className="mt-0.5 flex-none text-muted-foreground" />}
            className="rounded-none px-4 py-2.5"
          />
        ))}
      </RadioGroup>
      {chosen === 'members' && (
        <div className="border-t border-border px-4 py-2">
          {members.length === 0 ? (
            <p className="py-1 text-label font-normal text-muted-foreground">{t(($) => $.access.members_empty)}</p>
          ) : (
            <div role="list" data-tab-scroll-root="" className="-mx-2 max-h-56 overflow-y-auto">
              <WindowedRows rows={members} rowHeight={32}>
                {({ user_id, name }) => (
                  <div role="listitem">
                    <label className="flex h-8 cursor-pointer items-center gap-2.5 rounded-sm px-2 hover:bg-surface-hover">
                      <Checkbox
                        checked={memberIds.includes(user_id)}
                        onCheckedChange={(isChecked) =>
                          onChange({
                            ...value,
                            memberIds: isChecked ? [...memberIds, user_id] : memberIds.filter((id) => id !== user_id),
                          })
                        }
                      />
                      <ActorAvatar actorType="member" actorId={user_id} size="sm" profileLink={false} />
                      <span className="truncate">{name}</span>
                    </label>
                  </div>
                )}
              </WindowedRows>
            </div>
          )}
          {memberIds.length === 0 && <FieldError className="py-1">{requiredText}</FieldError>}
        </div>
      )}
    </>
  )
}
