import { issueStatusCategory } from '@quorvel/core/issues/status-category.ts'
import { ADDS_SEVERAL } from '@quorvel/core/lib/text-field.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import {
  Command,
  CommandDialog,
  CommandEmpty,
  CommandGroup,
  CommandInput,
  CommandItem,
  CommandList,
} from '@quorvel/ui/components/command.tsx'
import { Spinner } from '@quorvel/ui/components/spinner.tsx'
import { useState, type ReactNode } from 'react'
import { WorkspaceStatusIcon } from '../../glyphs/workspace-status-icon.tsx'
import { useIssueSearch } from './use-issue-search.ts'

export interface IssueSuggestions {
  key: string
  heading: ReactNode
  issues: readonly Issue[]
}

export interface IssuePickerModalProps {
  open: boolean
  onOpenChange: (open: boolean) => void
  onOpenChangeComplete?: (open: boolean) => void
  title: string
  description: string
  /** The ids of issues that can't be selected and aren't listed. */
  excludeIds: readonly string[]
  isSelectable?: (issue: Issue) => boolean
  /** The issues to list until the user types. */
  suggestions?: readonly IssueSuggestions[]
  onSelect: (issue: Issue) => void
  /**
   * Set to false if the caller shows its progress with `pending` and an error with `error`, and then closes the dialog
   * itself.
   */
  closeOnSelect?: boolean
  /**
   * Set to true if people often open the dialog several times in a row. They may then type the next name right after a
   * choice, when the dialog has closed. Its letters must not act as shortcuts.
   */
  addsSeveral?: boolean
  error?: ReactNode
  pending?: boolean
}

/** A dialog for finding and selecting an issue. */
export function IssuePickerModal({
  open,
  onOpenChange,
  onOpenChangeComplete,
  title,
  description,
  excludeIds,
  isSelectable,
  suggestions = [],
  onSelect,
  closeOnSelect = true,
  addsSeveral = false,
  error,
  pending = false,
}: IssuePickerModalProps) {
  const { t } = useT('modals')
  const { query, results, isLoading, isFailed, search, reset } = useIssueSearch()
  const [selectedId, setSelectedId] = useState<string>()
  const offered = (issues: readonly Issue[]) =>
    issues.filter((issue) => !excludeIds.includes(issue.id) && (isSelectable?.(issue) ?? true))

  const pick = (issue: Issue) => {
    if (pending) return
    setSelectedId(issue.id)
    onSelect(issue)
    if (closeOnSelect) onOpenChange(false)
  }
  const hasQuery = query.trim() !== ''
  const found = offered(results)
  const groups = hasQuery
    ? []
    : suggestions
        .map((group) => ({ ...group, issues: offered(group.issues) }))
        .filter(({ issues }) => issues.length > 0)
  const hint = isLoading
    ? t(($) => $.issue_picker.searching)
    : !hasQuery && groups.length === 0 && t(($) => $.issue_picker.prompt_to_search)
  const rows = (issues: readonly Issue[]) => (
    <IssueRows issues={issues} pendingId={pending ? selectedId : undefined} onPick={pick} />
  )

  return (
    <CommandDialog
      title={title}
      description={description}
      open={open}
      onOpenChange={onOpenChange}
      onOpenChangeComplete={(isOpen) => {
        if (!isOpen) {
          reset()
          setSelectedId(undefined)
        }
        onOpenChangeComplete?.(isOpen)
      }}
    >
      <Command shouldFilter={false}>
        <CommandInput
          value={query}
          onValueChange={search}
          {...(addsSeveral && ADDS_SEVERAL)}
          aria-label={t(($) => $.issue_picker.search_placeholder)}
          placeholder={t(($) => $.issue_picker.search_placeholder)}
          onKeyDown={(event) => {
            // Until a search has succeeded, the list still shows the results of the previous text.
            if (event.key === 'Enter' && (isLoading || isFailed)) event.preventBaseUIHandler()
          }}
        />
        {error && (
          <p role="alert" className="px-3 py-1.5 text-label font-normal wrap-anywhere text-destructive">
            {error}
          </p>
        )}
        {hint && (
          <p role="status" className="px-3 py-6 text-center text-label font-normal text-muted-foreground">
            {hint}
          </p>
        )}
        {isFailed && (
          <div role="alert" className="flex flex-col items-center gap-3 px-3 py-6 text-label font-normal">
            {t(($) => $.issue_picker.failed)}
            <Button variant="outline" size="sm" onClick={() => search(query)}>
              {t(($) => $.issue_picker.try_again)}
            </Button>
          </div>
        )}
        <CommandList aria-label={title} aria-busy={isLoading || pending || undefined}>
          {hasQuery && !isLoading && !isFailed && <CommandEmpty>{t(($) => $.issue_picker.no_results)}</CommandEmpty>}
          {groups.map(({ key, heading, issues }) => (
            <CommandGroup key={key} heading={heading}>
              {rows(issues)}
            </CommandGroup>
          ))}
          {found.length > 0 && <CommandGroup>{rows(found)}</CommandGroup>}
        </CommandList>
      </Command>
    </CommandDialog>
  )
}

interface IssueRowsProps {
  issues: readonly Issue[]
  /** The selected issue, while the caller is saving the choice. */
  pendingId: string | undefined
  onPick: (issue: Issue) => void
}

function IssueRows({ issues, pendingId, onPick }: IssueRowsProps) {
  return issues.map((issue) => (
    <CommandItem key={issue.id} value={issue.id} onSelect={() => onPick(issue)}>
      <WorkspaceStatusIcon status={issue.status} category={issueStatusCategory(issue)} />
      <span className="flex-none font-mono text-caption text-muted-foreground">{issue.identifier}</span>
      <span className="truncate">{issue.title}</span>
      {issue.id === pendingId && <Spinner className="ml-auto" />}
    </CommandItem>
  ))
}
