/*
 * Chips that show one setting of a resource and change it in a popover. Both chips get their open
 * state, error and save function from `useChipEditor` and hand them to `ChipPopover`, which draws
 * the trigger and the popup. Picking the value that is already saved closes the popover without a
 * request. Any other value goes through `save`, which sends the complete reference, so callers
 * copy the existing one and change a single key. Success closes the popover with a toast; failure
 * keeps it open and shows the reason inside.
 */
import { useFailureText } from '@quorvel/core/api/use-failure-text.ts'
import { useMergedDraft } from '@quorvel/core/drafts/use-merged-draft.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { omit } from '@quorvel/core/lib/omit.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import {
  executionModeOf,
  worktreeUnavailableReason,
  type LocalDirectoryMode,
} from '@quorvel/core/projects/project-resources.ts'
import { useUpdateProjectResource } from '@quorvel/core/projects/resource-mutations.ts'
import type { ProjectResource, ProjectResourceRef } from '@quorvel/core/types/project.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { Popover, PopoverContent, PopoverTrigger } from '@quorvel/ui/components/popover.tsx'
import { TooltipHint } from '@quorvel/ui/components/tooltip-hint.tsx'
import { GitBranch, Pencil } from 'lucide-react'
import { useState, type ReactNode } from 'react'
import { toast } from 'sonner'
import { githubRefHasError, GithubRefField } from '../fields/github-ref-field.tsx'
import { LocalDirectoryModeOptions } from '../fields/local-directory-mode-options.tsx'
import { InlineError } from './inline-error.tsx'

const chipClass =
  'inline-flex h-5 max-w-full min-w-0 items-center gap-1 rounded-xs bg-muted px-1.5 text-caption text-muted-foreground'

/**
 * The state of a chip's popover: whether it is open, its error, and a function to save. The popover can't be opened or
 * closed while saving.
 */
function useChipEditor(resource: ProjectResource) {
  const failureText = useFailureText()
  const { mutateAsync: update, isPending } = useUpdateProjectResource(
    resource.workspace_id ?? '',
    resource.project_id ?? '',
  )
  const [isOpen, setOpen] = useState(false)
  const [error, setError] = useState('')
  // `done` is the text of the success toast, and `otherwise` is handed to `failureText` along with
  // the error. A failed update ends up in `error` and doesn't reject the promise, which is why
  // callers can discard it with `void`.
  const save = async (resource_ref: ProjectResourceRef, done: string, otherwise: string) => {
    // The mode options aren't told about a running save, so a second choice made meanwhile arrives
    // here and is dropped.
    if (isPending) return
    setError('')
    try {
      await update({ resourceId: resource.id, data: { resource_ref } })
      toast.success(done)
      setOpen(false)
    } catch (failure) {
      setError(failureText(failure, otherwise))
    }
  }
  // Clears the error on opening as well as on closing, so that a failure from an earlier attempt
  // doesn't greet the user the next time.
  const changeOpen = (next: boolean) => {
    if (isPending) return
    setError('')
    setOpen(next)
  }
  return { isOpen, setOpen: changeOpen, error, isSaving: isPending, save }
}

interface ChipPopoverProps {
  editor: ReturnType<typeof useChipEditor>
  /**
   * Also the accessible name of the popover.
   */
  tooltip: string
  /** The current value, which is the content of the chip. */
  value: ReactNode
  width: string
  children: ReactNode
}

/**
 * The popover is controlled by the editor, so its own requests to close pass through the guarded
 * `setOpen` and have no effect during a save.
 */
const ChipPopover = ({ editor, tooltip, value, width, children }: ChipPopoverProps) => (
  <Popover open={editor.isOpen} onOpenChange={editor.setOpen}>
    <TooltipHint label={tooltip}>
      <PopoverTrigger className={cn(chipClass, 'hover:text-foreground data-popup-open:text-foreground')}>
        {value}
      </PopoverTrigger>
    </TooltipHint>
    <PopoverContent aria-label={tooltip} align="start" className={width}>
      {children}
    </PopoverContent>
  </Popover>
)

interface ChipProps {
  resource: ProjectResource
  readOnly: boolean
}

/** Chip to change the branch from which runs start. */
export function GithubRefChip({ resource, readOnly }: ChipProps) {
  const { t } = useT('projects')
  const editor = useChipEditor(resource)
  const { ref = '' } = resource.resource_ref
  const value = (
    <>
      <GitBranch size={12} aria-hidden className="flex-none" />
      <span className={cn('max-w-32 truncate', ref && 'font-mono')}>
        {ref || t(($) => $.resources.ref_default_label)}
      </span>
    </>
  )
  // Must stay below the hooks, which have to run in the same order even if `readOnly` changes.
  if (readOnly) return <span className={chipClass}>{value}</span>
  return (
    <ChipPopover editor={editor} tooltip={t(($) => $.resources.ref_edit_tooltip)} value={value} width="w-72">
      <BranchForm resource={resource} editor={editor} />
    </ChipPopover>
  )
}

interface BranchFormProps {
  resource: ProjectResource
  editor: ReturnType<typeof useChipEditor>
}

/** A component of its own, so that each opening of the popover starts with the saved branch. */
function BranchForm({ resource, editor }: BranchFormProps) {
  const { t } = useT('projects')
  const { ref = '' } = resource.resource_ref
  // Until the user edits it, the draft follows the saved branch. If a refetch brings a different
  // branch while the popover is open, Save then sees no change and leaves that branch alone.
  const { draft, edit } = useMergedDraft(ref)
  const save = () => {
    const branch = draft.trim()
    // The field's `onSubmit` gets here without the Save button, so disabling the button isn't
    // enough to hold back an invalid branch.
    if (githubRefHasError(draft)) return
    // Compares the trimmed text: ` main ` over a saved `main` is no change.
    if (branch === ref) {
      editor.setOpen(false)
      return
    }
    // Starting from a URL with the branch `main`, the draft `next` sends the URL with `ref:
    // 'next'`. A blank draft sends the URL with no `ref` key at all, which stands for the default
    // branch.
    void editor.save(
      branch ? { ...resource.resource_ref, ref: branch } : omit(resource.resource_ref, ['ref']),
      branch ? t(($) => $.resources.toast_ref_updated) : t(($) => $.resources.toast_ref_cleared),
      t(($) => $.resources.toast_ref_update_failed),
    )
  }
  return (
    <>
      <GithubRefField value={draft} readOnly={editor.isSaving} onChange={(next) => edit(() => next)} onSubmit={save} />
      <p className="text-caption text-muted-foreground">{t(($) => $.resources.ref_running_note)}</p>
      {editor.error && <InlineError message={editor.error} />}
      <div className="flex justify-end gap-2">
        <Button variant="outline" size="sm" disabled={editor.isSaving} onClick={() => editor.setOpen(false)}>
          {t(($) => $.resources.ref_cancel)}
        </Button>
        <Button size="sm" loading={editor.isSaving} disabled={githubRefHasError(draft)} onClick={save}>
          {t(($) => $.resources.ref_save)}
        </Button>
      </div>
    </>
  )
}

/** Chip to change how runs use a local folder. */
export function ExecutionModeChip({
  resource,
  readOnly,
  serverValidatesWorktree,
}: ChipProps & { serverValidatesWorktree: boolean }) {
  const { t } = useT('projects')
  const editor = useChipEditor(resource)
  const mode = executionModeOf(resource)
  const Icon = mode === 'worktree' ? GitBranch : Pencil
  const value = (
    <>
      <Icon size={12} aria-hidden className="flex-none" />
      <span className="truncate">
        {mode === 'worktree' ? t(($) => $.resources.mode_badge_worktree) : t(($) => $.resources.mode_badge_in_place)}
      </span>
    </>
  )
  if (readOnly) return <span className={chipClass}>{value}</span>

  // A choice is saved at once, without a button to confirm it.
  const choose = (next: LocalDirectoryMode) => {
    if (next === mode) {
      editor.setOpen(false)
      return
    }
    void editor.save(
      { ...resource.resource_ref, execution_mode: next },
      t(($) => $.resources.toast_local_mode_updated),
      t(($) => $.resources.toast_local_mode_update_failed),
    )
  }
  // The selected option comes from the saved resource and not from the click, so after a refused
  // change the old mode is still the one that is checked.
  return (
    <ChipPopover editor={editor} tooltip={t(($) => $.resources.mode_edit_tooltip)} value={value} width="w-80">
      <LocalDirectoryModeOptions
        value={mode}
        onChange={choose}
        unavailableReason={worktreeUnavailableReason(undefined, serverValidatesWorktree)}
      />
      {editor.error && <InlineError message={editor.error} />}
    </ChipPopover>
  )
}
