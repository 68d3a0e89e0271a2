/*
 * Shows the visibility of a new project on a pill button and edits it in a popover. It stores no
 * draft itself: each change calls `onChange` with both the visibility and the complete member
 * list. The signed-in person and the lead are merged into that list on every render, so they are
 * included whatever the parent passes.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { Member } from '@quorvel/core/types/workspace.ts'
import { useAuthStore } from '@quorvel/core/auth/auth-store.ts'
import { PillButton } from '@quorvel/ui/components/pill-button.tsx'
import { Popover, PopoverContent, PopoverTrigger } from '@quorvel/ui/components/popover.tsx'
import { Globe, Lock } from 'lucide-react'
import { AccessFields, type ProjectVisibility } from './access-fields.tsx'

interface ProjectAccessDraftPickerProps {
  visibility: ProjectVisibility
  /**
   * May lack the signed-in person and the lead, who are added below.
   */
  memberIds: readonly string[]
  /** The user id of the project's lead. Null if there is none or if the lead is an agent. */
  leadId: string | null
  members: readonly Member[]
  /**
   * Receives both values even if only one has changed, so the parent can replace its draft as a
   * whole.
   */
  onChange: (visibility: ProjectVisibility, memberIds: string[]) => void
}

/** Selects who can see a project that is being created. */
export function ProjectAccessDraftPicker({
  visibility,
  memberIds,
  leadId,
  members,
  onChange,
}: ProjectAccessDraftPickerProps) {
  const { t } = useT('projects')
  // Null if nobody is signed in. Without a lead, this person is also shown as the manager.
  const userId = useAuthStore((state) => state.user?.id) ?? null
  // These people can't be removed. With user a and no lead, this is just a.
  const fixed = [userId, leadId].filter((id) => id !== null)
  // With member ids a and b, user a and lead c, this gives a, b, c. Handlers pass on this merged
  // list, not the bare `memberIds`.
  const selected = [...new Set([...memberIds, ...fixed])]
  const isPrivate = visibility === 'private'
  const Icon = isPrivate ? Lock : Globe
  const value = isPrivate ? t(($) => $.access.private) : t(($) => $.access.workspace)
  return (
    <Popover>
      <PopoverTrigger render={<PillButton aria-label={`${t(($) => $.access.label)}: ${value}`} />}>
        <Icon size={14} className="flex-none" />
        <span className="truncate">{value}</span>
      </PopoverTrigger>
      <PopoverContent side="top" align="end" className="max-h-[70vh] w-96 max-w-[calc(100vw-2rem)] overflow-y-auto">
        <AccessFields
          visibility={visibility}
          onVisibilityChange={(next) => onChange(next, selected)}
          members={members}
          selected={selected}
          leadId={leadId}
          managerId={leadId ?? userId}
          userId={userId}
          canChangeScope
          canAdd
          canRemove={(id) => !fixed.includes(id)}
          onAdd={(id) => onChange(visibility, [...selected, id])}
          onRemove={(id) =>
            onChange(
              visibility,
              selected.filter((one) => one !== id),
            )
          }
        />
      </PopoverContent>
    </Popover>
  )
}
