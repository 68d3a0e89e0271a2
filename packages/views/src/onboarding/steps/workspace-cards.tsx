/*
 * Provides the two selectable cards of the workspace step: one shows a workspace with its address,
 * the other reveals the form passed as its children. Neither keeps a selection of its own; the
 * parent says whether a card is selected and hears of each press.
 */
import { useConfigStore } from '@quorvel/core/config/config-store.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { Workspace } from '@quorvel/core/types/workspace.ts'
import { workspaceUrlHost } from '@quorvel/core/workspace/workspace-url-host.ts'
import { Plus } from 'lucide-react'
import type { ReactNode } from 'react'
import { RadioMark } from '../frame/option-cards.tsx'
import { WorkspaceAvatar } from '../../workspace/workspace-avatar.tsx'

/**
 * Both cases set a border colour, so selecting a card changes its colour and not its size.
 */
const card = (selected: boolean) =>
  cn('rounded-card border bg-surface', selected ? 'border-foreground' : 'border-surface-border')
/**
 * Styles the button of both cards. In the create card this is just the top row, so presses inside
 * the form do not reach onSelect.
 */
const head = 'flex w-full items-center gap-3 rounded-card p-3.5 text-left hover:bg-surface-hover'

interface CardProps {
  selected: boolean
  /**
   * Also called when the card is already selected. The parent decides whether that clears the
   * selection.
   */
  onSelect: () => void
}

export function ExistingWorkspaceCard({ workspace, selected, onSelect }: CardProps & { workspace: Workspace }) {
  // The host comes from the configured app URL, and is shown in front of the slug with a slash
  // between them.
  const host = workspaceUrlHost(useConfigStore((state) => state.daemonAppUrl))
  return (
    <button type="button" role="radio" aria-checked={selected} className={cn(card(selected), head)} onClick={onSelect}>
      <WorkspaceAvatar name={workspace.name} avatarUrl={workspace.avatar_url} size="lg" radius="md" />
      <span className="min-w-0 flex-1">
        <span className="block truncate text-label">{workspace.name}</span>
        <span className="block truncate font-mono text-caption text-muted-foreground">
          {host}/{workspace.slug}
        </span>
      </span>
      <RadioMark selected={selected} />
    </button>
  )
}

/** Shows the form while it is selected. */
export function CreateNewWorkspaceCard({ selected, onSelect, children }: CardProps & { children: ReactNode }) {
  // Deselecting the card unmounts its children, so text that has to survive must be kept outside
  // them.
  const { t } = useT('onboarding')
  return (
    <div className={card(selected)}>
      {/* aria-expanded is not allowed on radios, so this is a toggle button that looks like one. */}
      <button type="button" aria-pressed={selected} aria-expanded={selected} className={head} onClick={onSelect}>
        <span className="flex size-10 flex-none items-center justify-center rounded-md bg-muted text-muted-foreground">
          <Plus size={20} />
        </span>
        <span className="flex-1 text-label">{t(($) => $.step_workspace.create_new_title)}</span>
        <RadioMark selected={selected} />
      </button>
      {selected && <div className="p-3.5 pt-2">{children}</div>}
    </div>
  )
}
