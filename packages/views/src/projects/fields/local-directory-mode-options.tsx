import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { LocalDirectoryMode, WorktreeObstacle } from '@quorvel/core/projects/project-resources.ts'
import { GitBranch, Pencil, TriangleAlert } from 'lucide-react'
import { useId, type KeyboardEvent, type ReactNode } from 'react'

export interface ModeOptionProps {
  icon: ReactNode
  title: string
  description: string
  /** The mode's name in the command-line tool. */
  identifier: string
  selected: boolean
  disabled?: boolean
  disabledReason?: string
  /**
   * Whether the option can be reached with the Tab key. That must be one option per group, normally the selected one.
   */
  tabStop?: boolean
  onSelect: () => void
}

/** A radio button with an icon and a description. */
export function ModeOption({
  icon,
  title,
  description,
  identifier,
  selected,
  disabled = false,
  disabledReason,
  tabStop = selected,
  onSelect,
}: ModeOptionProps) {
  const id = useId()
  const reason = disabled ? disabledReason : undefined
  return (
    <button
      type="button"
      role="radio"
      aria-checked={selected}
      aria-labelledby={`${id}-title`}
      aria-describedby={cn(`${id}-description`, reason && `${id}-reason`)}
      tabIndex={tabStop ? 0 : -1}
      disabled={disabled}
      onClick={onSelect}
      className={cn(
        'flex w-full items-start gap-2.5 rounded-input border p-3 text-left text-muted-foreground transition-colors',
        selected
          ? 'border-foreground bg-surface inset-ring inset-ring-foreground'
          : 'border-input not-disabled:hover:bg-surface-hover disabled:border-border',
      )}
    >
      <span className={cn('mt-0.5 flex-none', selected && 'text-foreground', disabled && 'opacity-50')}>{icon}</span>
      <span className="flex min-w-0 flex-col gap-0.5">
        <span className={cn('flex flex-wrap items-baseline gap-x-2', disabled && 'opacity-50')}>
          <span id={`${id}-title`} className="text-label text-foreground">
            {title}
          </span>
          <span translate="no" className="font-mono text-micro text-faint-foreground">
            {identifier}
          </span>
        </span>
        <span id={`${id}-description`} className={cn('text-caption', disabled && 'opacity-50')}>
          {description}
        </span>
        {reason && (
          <span id={`${id}-reason`} className="mt-1 flex items-start gap-1.5 text-caption text-foreground">
            <TriangleAlert size={14} className="mt-px flex-none text-warning" />
            {reason}
          </span>
        )}
      </span>
    </button>
  )
}

const STEPS: Partial<Record<string, number>> = { ArrowDown: 1, ArrowRight: 1, ArrowUp: -1, ArrowLeft: -1 }

/** Moves the selection with the arrow keys, as users expect in a radio group. */
function chooseByArrowKey(event: KeyboardEvent<HTMLElement>): void {
  const step = STEPS[event.key]
  if (!step) return
  event.preventDefault()
  const options = [...event.currentTarget.querySelectorAll<HTMLButtonElement>('[role=radio]:not(:disabled)')]
  const at = options.indexOf(document.activeElement as HTMLButtonElement)
  const next = options.at((at + step) % options.length)
  next?.focus()
  next?.click()
}

export interface LocalDirectoryModeOptionsProps {
  value: LocalDirectoryMode
  onChange: (mode: LocalDirectoryMode) => void
  unavailableReason?: WorktreeObstacle
}

export function LocalDirectoryModeOptions({ value, onChange, unavailableReason }: LocalDirectoryModeOptionsProps) {
  const { t } = useT('projects')
  return (
    <div role="radiogroup" tabIndex={-1} className="flex flex-col gap-2 outline-none" onKeyDown={chooseByArrowKey}>
      <ModeOption
        icon={<Pencil size={16} />}
        title={t(($) => $.resources.mode_in_place_title)}
        description={t(($) => $.resources.mode_in_place_description)}
        identifier="in_place"
        selected={value === 'in_place'}
        // If worktrees are unavailable, the selected option can be disabled. This one must then be reachable with the
        // Tab key.
        tabStop={value === 'in_place' || unavailableReason !== undefined}
        onSelect={() => onChange('in_place')}
      />
      <ModeOption
        icon={<GitBranch size={16} />}
        title={t(($) => $.resources.mode_worktree_title)}
        description={t(($) => $.resources.mode_worktree_description)}
        identifier="worktree"
        selected={value === 'worktree'}
        disabled={unavailableReason !== undefined}
        disabledReason={
          unavailableReason === 'not_git'
            ? t(($) => $.resources.mode_worktree_needs_git)
            : t(($) => $.resources.mode_worktree_needs_server_upgrade)
        }
        onSelect={() => onChange('worktree')}
      />
    </div>
  )
}
