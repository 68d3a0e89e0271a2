/*
 * Renders the choice between workspace and private visibility and, for a private project, the
 * people who have access and a searchable picker to add more. Visibility, selection and
 * permissions come in as props and changes go out through callbacks, so the parent decides whether
 * a click is saved at once or kept as a draft. The rows and the picker's candidates are two halves
 * of the same `members` list, split by `selected`. A person therefore moves from one to the other
 * only when the parent passes a new selection. The picker keeps nothing but its own open state and
 * search text.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useNameMatch } from '@quorvel/core/lib/pinyin.ts'
import type { Member } from '@quorvel/core/types/workspace.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { RadioGroup } from '@quorvel/ui/components/radio-group.tsx'
import { RadioOption } from '@quorvel/ui/components/radio-option.tsx'
import { Bot, Globe, Lock, ShieldCheck, UserPlus, X } from 'lucide-react'
import { useState } from 'react'
import { ActorAvatar } from '../../actors/actor-avatar.tsx'
import { LongList } from '../../pickers/long-list.tsx'
import { PickerItem } from '../../pickers/picker-item.tsx'
import { PropertyPicker } from '../../pickers/property-picker.tsx'

export type ProjectVisibility = 'workspace' | 'private'

interface AccessFieldsProps {
  visibility: ProjectVisibility
  onVisibilityChange: (visibility: ProjectVisibility) => void
  /** All members of the workspace. */
  members: readonly Member[]
  /** The user ids of the members who can see the project while it is private. */
  selected: readonly string[]
  /**
   * The lead's row is marked and has no remove button, even if `canRemove` returns true for it.
   * Null marks nobody.
   */
  leadId: string | null
  /**
   * Only adds a mark to the row. It grants nothing here, because the controls depend on the three
   * permission props below.
   */
  managerId: string | null
  /**
   * Only used to label the signed-in person's own row.
   */
  userId: string | null
  /** Whether a change is being saved. */
  disabled?: boolean
  /**
   * When false, both radio options are disabled, but the members of a private project stay
   * visible.
   */
  canChangeScope: boolean
  /**
   * When false, the picker isn't rendered at all, whereas `disabled` leaves its button visible but
   * inactive.
   */
  canAdd: boolean
  /**
   * Called during rendering for the rows other than the lead's, so it must be quick and have no
   * side effects.
   */
  canRemove: (userId: string) => boolean
  /** Adds a member. Resolve to false if that failed, so that the search stays open. */
  onAdd: (userId: string) => void | Promise<boolean>
  /**
   * Nothing waits for this, unlike `onAdd`. The row stays until the parent passes a `selected`
   * without the id.
   */
  onRemove: (userId: string) => void
}

/** Fields that set who can see a project. Used for new and for existing projects. */
export function AccessFields({
  visibility,
  onVisibilityChange,
  members,
  selected,
  leadId,
  managerId,
  userId,
  disabled = false,
  canChangeScope,
  canAdd,
  canRemove,
  onAdd,
  onRemove,
}: AccessFieldsProps) {
  const { t } = useT('projects')
  // Keeps the order of `members`, not of `selected`. An id without a matching member is dropped,
  // so with `selected` a, b, x and members a, b, c the list and its count show 2.
  const chosen = members.filter((member) => selected.includes(member.user_id))
  // Locks the visibility only. Adding and removing depend on `disabled` and their own permissions,
  // so they can differ from this.
  const isFixed = disabled || !canChangeScope
  return (
    <div className="flex flex-col gap-4">
      <RadioGroup
        aria-label={t(($) => $.access.label)}
        value={visibility}
        disabled={isFixed}
        onValueChange={onVisibilityChange}
        className="gap-1"
      >
        <RadioOption
          value="workspace"
          icon={<Globe size={16} className="mt-px flex-none text-muted-foreground" />}
          title={t(($) => $.access.workspace)}
          disabled={isFixed}
        />
        <RadioOption
          value="private"
          icon={<Lock size={16} className="mt-px flex-none text-muted-foreground" />}
          title={t(($) => $.access.private)}
          disabled={isFixed}
        />
      </RadioGroup>
      {visibility === 'private' && (
        <div className="flex flex-col gap-2">
          <div className="flex min-h-(--button-height-sm) items-center justify-between gap-2">
            <h3 className="text-label">{t(($) => $.access.members_count, { count: chosen.length })}</h3>
            {canAdd && (
              <AddMember
                candidates={members.filter((member) => !selected.includes(member.user_id))}
                disabled={disabled}
                onAdd={onAdd}
              />
            )}
          </div>
          <ul className="-mx-2 max-h-64 overflow-y-auto">
            {chosen.length === 0 && (
              <li className="px-2 py-2 text-label font-normal text-muted-foreground">
                {t(($) => $.access.no_selected)}
              </li>
            )}
            {chosen.map(({ user_id: id, name, email }) => {
              // One person can have both marks, which are then joined by a dot. A comparison that
              // fails leaves `false` in the array, and the filter removes it so that the length
              // check below counts real marks only.
              const marks = [
                id === leadId && t(($) => $.table.lead),
                id === managerId && t(($) => $.access.manager),
              ].filter(Boolean)
              return (
                <li key={id} className="flex min-h-11 items-center gap-2.5 rounded-sm px-2 py-1">
                  <ActorAvatar actorType="member" actorId={id} size="sm" profileLink={false} />
                  <span className="min-w-0 flex-1">
                    <span className="block truncate text-label">
                      {name} {id === userId && <span className="font-normal">{t(($) => $.access.you)}</span>}
                    </span>
                    <span className="block truncate text-caption text-muted-foreground">{email}</span>
                  </span>
                  {marks.length > 0 && (
                    <span className="flex-none text-caption text-muted-foreground">{marks.join(' · ')}</span>
                  )}
                  {id !== leadId && canRemove(id) && (
                    <IconButton
                      label={t(($) => $.access.remove, { name })}
                      disabled={disabled}
                      onClick={() => onRemove(id)}
                    >
                      <X />
                    </IconButton>
                  )}
                </li>
              )
            })}
          </ul>
          <p className="flex items-start gap-2 text-caption text-muted-foreground">
            <ShieldCheck size={14} className="mt-px flex-none" />
            {t(($) => $.access.members_only_notice)}
          </p>
          <p className="flex items-start gap-2 text-caption text-muted-foreground">
            <Bot size={14} className="mt-px flex-none" />
            {t(($) => $.access.agent_notice)}
          </p>
        </div>
      )}
    </div>
  )
}

/**
 * Both props are passed on unchanged from the fields, so the contract of `onAdd`, including the
 * meaning of false, applies here too.
 */
interface AddMemberProps extends Pick<AccessFieldsProps, 'onAdd' | 'disabled'> {
  candidates: readonly Member[]
}

/**
 * Finds a candidate by name or email and hands the id to `onAdd`. The parent removes the added
 * person from `candidates` by changing the selection, so this component keeps no list of its own.
 */
function AddMember({ candidates, disabled, onAdd }: AddMemberProps) {
  const { t } = useT('projects')
  const nameMatches = useNameMatch()
  const [open, setOpen] = useState(false)
  const [search, setSearch] = useState('')
  // Used for the email comparison, while the name matcher gets the text as typed. " Ann@" becomes
  // "ann@" and finds "ann@…" in any case. An empty or blank search gives an empty string, which
  // every email includes, so all candidates are shown.
  const wanted = search.trim().toLowerCase()
  const shown = candidates.filter(
    ({ name, email }) => nameMatches(name, search) || email.toLowerCase().includes(wanted),
  )
  // Closes the picker unless the result is exactly `false`. A handler that returns nothing, as for
  // a draft, yields undefined and closes it right away. A promise keeps it open until the save is
  // done, and after a failure it stays open with the search intact.
  const add = async (userId: string) => {
    if ((await onAdd(userId)) !== false) setOpen(false)
  }
  return (
    <PropertyPicker
      open={open}
      onOpenChange={setOpen}
      align="end"
      width="w-72"
      searchable
      searchPlaceholder={t(($) => $.access.search)}
      onSearchChange={setSearch}
      triggerRender={<Button variant="outline" size="sm" disabled={disabled} />}
      trigger={
        <>
          <UserPlus />
          {t(($) => $.access.add)}
        </>
      }
    >
      <LongList entries={shown}>
        {({ user_id: id, name, email }) => (
          <PickerItem key={id} disabled={disabled} onClick={() => void add(id)}>
            <ActorAvatar actorType="member" actorId={id} size="xs" profileLink={false} />
            <span className="truncate">{name}</span>
            <span className="truncate text-caption text-faint-foreground">{email}</span>
          </PickerItem>
        )}
      </LongList>
      {shown.length === 0 && (
        <p className="px-2 py-3 text-center text-label font-normal text-muted-foreground">
          {t(($) => $.access.no_members)}
        </p>
      )}
    </PropertyPicker>
  )
}
