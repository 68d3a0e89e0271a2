/*
 * Offers the sidebar sections that can still be added, in the simplest form that fits their
 * number. The given sections are filtered first, and the label and the control are then chosen
 * from what is left: nothing, a plain button, or a dropdown menu. Picking a section calls
 * `onPick`, except for relations, whose type items are rendered with the issue instead.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuSub,
  DropdownMenuSubContent,
  DropdownMenuSubTrigger,
  DropdownMenuTrigger,
} from '@quorvel/ui/components/dropdown-menu.tsx'
import { AlarmClock, GitPullRequest, Link2, Plus, Server, type LucideIcon } from 'lucide-react'
import { IssueRelationTypeItems } from '../relations/issue-relation-type-items.tsx'
import type { AddableSection } from './sidebar-sections.ts'

/**
 * Typed as a full `Record`, so a new addable section doesn't compile until it has an icon.
 */
const icons: Record<AddableSection, LucideIcon> = {
  relations: Link2,
  pull_requests: GitPullRequest,
  environments: Server,
  wakeups: AlarmClock,
}

interface IssueSidebarAddRowProps {
  items: readonly AddableSection[]
  onPick: (id: AddableSection) => void
  issue?: Issue
}

/**
 * Shared by the plain button and the menu trigger, so the row looks the same in both forms.
 */
const look =
  'flex h-8 w-full items-center gap-2 rounded-sm px-2 text-left text-label font-normal text-muted-foreground hover:bg-surface-hover hover:text-foreground data-popup-open:bg-surface-hover'

/** Menu that adds the first entry to an empty section of the sidebar. */
export function IssueSidebarAddRow({ items: given, onPick, issue }: IssueSidebarAddRowProps) {
  const { t } = useT('issues')
  // Relations are dropped without an issue, because their type items need one. This must come
  // before counting, or the label could mention an entry that the menu can't show.
  const items = given.filter((id) => id !== 'relations' || issue)
  const [first, second] = items
  if (!first) return null

  const noun = (id: AddableSection) => t(($) => $.detail.add_row.noun[id])
  // One section has a text of its own, two are named together, and more get a general text. For
  // example, "wakeups" and "environments" give the pair text, and adding "pull_requests" switches
  // to the general one.
  const label = !second
    ? t(($) => $.detail.add_row[first])
    : items.length === 2
      ? t(($) => $.detail.add_row.pair, { first: noun(first), second: noun(second) })
      : t(($) => $.detail.add_row.many)
  const content = (
    <>
      <Plus size={16} aria-hidden className="flex-none" />
      <span className="truncate">{label}</span>
    </>
  )
  // With a single section there is nothing to choose, so a press picks it directly. Relations
  // still need the menu, because a relation type has to be selected.
  if (!second && first !== 'relations')
    return (
      <div className="px-3">
        <button type="button" className={look} onClick={() => onPick(first)}>
          {content}
        </button>
      </div>
    )
  // Fills the menu itself if relations are the only entry, and otherwise the submenu of the
  // relations entry.
  const relationTypes = issue && <IssueRelationTypeItems issue={issue} />
  return (
    <div className="px-3">
      <DropdownMenu>
        <DropdownMenuTrigger className={look}>{content}</DropdownMenuTrigger>
        <DropdownMenuContent align="start" className={second ? 'min-w-44' : 'w-64'}>
          {!second && relationTypes}
          {second &&
            items.map((id) => {
              const Icon = icons[id]
              const entry = (
                <>
                  <Icon />
                  {t(($) => $.detail.add_row.menu[id])}
                </>
              )
              if (id !== 'relations')
                return (
                  <DropdownMenuItem key={id} onClick={() => onPick(id)}>
                    {entry}
                  </DropdownMenuItem>
                )
              return (
                <DropdownMenuSub key={id}>
                  <DropdownMenuSubTrigger>{entry}</DropdownMenuSubTrigger>
                  <DropdownMenuSubContent className="w-64">{relationTypes}</DropdownMenuSubContent>
                </DropdownMenuSub>
              )
            })}
        </DropdownMenuContent>
      </DropdownMenu>
    </div>
  )
}
