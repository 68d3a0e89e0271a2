/*
 * Shows a checklist of workspace members in a popover and saves the ticked ones as the users of a
 * runtime. Ticks go into a draft managed by useMergedDraft and reach the server through
 * access.share when the user presses Save. The search text filters what is listed but does not
 * touch the draft, so ticked members stay ticked while they are filtered out. Saving gets both the
 * write function and a function that reads the persisted ids anew, and the outcome is reported
 * through useReportedChange.
 */
import { mergeSet } from '@quorvel/core/drafts/merge-edit.ts'
import { useMergedDraft } from '@quorvel/core/drafts/use-merged-draft.ts'
import { toggled } from '@quorvel/core/lib/toggled.ts'
import { useNameMatch } from '@quorvel/core/lib/pinyin.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { Member } from '@quorvel/core/types/workspace.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { Checkbox } from '@quorvel/ui/components/checkbox.tsx'
import { Input } from '@quorvel/ui/components/input.tsx'
import { Popover, PopoverContent, PopoverTitle, type PopoverContentProps } from '@quorvel/ui/components/popover.tsx'
import { KEEPS_TEXT } from '@quorvel/ui/lib/typed-text.ts'
import { useState } from 'react'
import { ActorMark } from '../../actors/actor-mark.tsx'
import { checklistSearch } from '../../pickers/checklist-search.ts'
import { useReportedChange } from '../../platform/use-reported-change.ts'
import type { RuntimeAccess } from './use-runtime-access.tsx'

/** The search field only appears for lists with at least this many members. */
const MEMBER_SEARCH_THRESHOLD = 8

/**
 * Takes just the parts of RuntimeAccess that the picker uses, so the editor can pass its whole
 * access object.
 */
interface MemberPickerPopoverProps extends Pick<PopoverContentProps, 'anchor'> {
  access: Pick<RuntimeAccess, 'candidates' | 'persisted' | 'readPersisted' | 'share'>
  open: boolean
  onOpenChange: (open: boolean) => void
}

/**
 * The popover is closed by a callback handed to share, not when the promise settles. share calls
 * it once the update is applied, or when the server demands a confirmation, so the popover is gone
 * before the revoke dialog opens. If the request fails otherwise, the callback is not called and
 * the popover stays open with the selection.
 */
export const MemberPickerPopover = ({ access, anchor, open, onOpenChange }: MemberPickerPopoverProps) => (
  <Popover open={open} onOpenChange={onOpenChange}>
    <PopoverContent anchor={anchor} align="end">
      <MemberPicker
        members={access.candidates}
        saved={access.persisted}
        readSaved={access.readPersisted}
        onCancel={() => onOpenChange(false)}
        onSave={(userIds) => access.share(userIds, () => onOpenChange(false))}
      />
    </PopoverContent>
  </Popover>
)

interface MemberPickerProps {
  members: readonly Member[]
  /** The ids of the users who may use it now. Ids of users who have left the workspace stay selected. */
  saved: readonly string[]
  /**
   * Reads the ids from the server at the time of saving, because the saved prop may be out of date
   * by then.
   */
  readSaved: () => Promise<readonly string[]>
  onCancel: () => void
  onSave: (userIds: readonly string[]) => Promise<unknown>
}

/** Selects the members who may use a runtime. The selection only takes effect when it is saved. */
function MemberPicker({ members, saved, readSaved, onCancel, onSave }: MemberPickerProps) {
  const { t } = useT('runtimes')
  const { t: common } = useT('common')
  // The draft holds user ids, not members, which lets ids without a matching member remain in it.
  // Such ids count towards selected.length, so they also keep Save from being disabled for an
  // empty selection. An empty selection can't be saved here; the "private" scope serves that
  // purpose.
  const { draft: selected, isEdited, isSaving, edit, save } = useMergedDraft(saved, mergeSet)
  const report = useReportedChange()
  const [query, setQuery] = useState('')
  const nameMatches = useNameMatch()
  // The search field depends on members.length and not on the length of this list. With 10 members
  // and 2 matches, a test on the filtered list would remove the field while the user is typing.
  // The two lengths also tell the empty texts apart: no members at all, or no match for the query.
  const listed = members.filter(({ name }) => nameMatches(name, query))
  // Works from the draft's previous value rather than from selected, so two toggles in quick
  // succession do not overwrite each other. The checkboxes and the search field share it.
  const toggle = (userId: string) => edit((before) => toggled(before, userId))
  return (
    <>
      <PopoverTitle>{t(($) => $.detail.visibility_members_title)}</PopoverTitle>
      {members.length >= MEMBER_SEARCH_THRESHOLD && (
        <Input
          {...KEEPS_TEXT}
          value={query}
          placeholder={t(($) => $.detail.visibility_members_search)}
          aria-label={t(($) => $.detail.visibility_members_search)}
          onChange={(event) => setQuery(event.target.value)}
          {...checklistSearch(listed, ({ user_id }) => toggle(user_id))}
        />
      )}
      {listed.length === 0 ? (
        <p className="py-2 text-muted-foreground">
          {members.length === 0
            ? t(($) => $.detail.visibility_members_none)
            : t(($) => $.detail.visibility_members_no_match)}
        </p>
      ) : (
        <ul className="-mx-1.5 max-h-60 min-h-0 overflow-y-auto">
          {listed.map(({ user_id, name }) => (
            <li key={user_id}>
              <label className="flex h-8 items-center gap-2 rounded-sm px-1.5 hover:bg-surface-hover">
                <Checkbox
                  checked={selected.includes(user_id)}
                  disabled={isSaving}
                  onCheckedChange={() => toggle(user_id)}
                />
                <ActorMark actorType="member" actorId={user_id} name={name} size="sm" />
                <span className="truncate">{name}</span>
              </label>
            </li>
          ))}
        </ul>
      )}
      <div className="flex justify-end gap-2">
        <Button variant="ghost" size="sm" disabled={isSaving} onClick={onCancel}>
          {common(($) => $.cancel)}
        </Button>
        <Button
          size="sm"
          loading={isSaving}
          disabled={selected.length === 0 || !isEdited}
          onClick={() =>
            void report(
              () => save(onSave, readSaved),
              t(($) => $.detail.visibility_toast_failed),
            )
          }
        >
          {common(($) => $.save)}
        </Button>
      </div>
    </>
  )
}
