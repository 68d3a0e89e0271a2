/*
 * Renders two icon buttons of the rail, one that starts a new issue and one that opens the command
 * palette. Both are thin wrappers around `RailButton` and hold no state. The caller's props are
 * spread after the defaults, so a `className` or `tooltipSide` that is passed in reaches
 * `RailButton` unchanged.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { TooltipHintProps } from '@quorvel/ui/components/tooltip-hint.tsx'
import { Search, SquarePen } from 'lucide-react'
import { DraftDot } from '../../issues/create/draft-dot.tsx'
import { openCreateIssueForPath } from '../../issues/create/open-create-issue.ts'
import { ActionShortcutKeycaps } from '../../layout/keycaps/action-shortcut-keycaps.tsx'
import { useNavigation } from '../../navigation/navigation-context.tsx'
import { openCommandPalette } from '../frame-commands.ts'
import { RailButton } from './rail-button.tsx'

interface ActionButtonProps {
  className?: string
  tooltipSide?: TooltipHintProps['side']
}

export function NewIssueButton(props: ActionButtonProps) {
  const { t } = useT('layout')
  // The path is read during render and handed over on click, so the command knows which page the
  // user started from.
  const { pathname } = useNavigation()
  return (
    <RailButton
      data-action="new-issue"
      label={t(($) => $.sidebar.new_issue)}
      shortcut={<ActionShortcutKeycaps action="createIssue" />}
      onClick={() => openCreateIssueForPath(pathname)}
      {...props}
    >
      <SquarePen />
      <DraftDot />
    </RailButton>
  )
}

export function SearchButton(props: ActionButtonProps) {
  const { t } = useT('search')
  return (
    <RailButton
      data-action="search"
      label={t(($) => $.trigger.label)}
      shortcut={<ActionShortcutKeycaps action="openSearch" />}
      onClick={() => openCommandPalette()}
      {...props}
    >
      <Search />
    </RailButton>
  )
}
