/*
 * Renders the button that carries out a highlight's action: it follows an external link, opens the
 * search palette or pushes a workspace route. Whichever kind is given, the click also calls
 * `onDone`, so the surrounding panel or card can close itself.
 */
import { useLocale, useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { Button } from '@quorvel/ui/components/button.tsx'
import { ArrowRight, ArrowUpRight } from 'lucide-react'
import { ActionShortcutKeycaps } from '../layout/keycaps/action-shortcut-keycaps.tsx'
import { useNavigationActions } from '../navigation/navigation-context.tsx'
import { useSearchStore } from '../search/search-store.ts'
import type { HighlightAction } from './releases.ts'

interface HighlightActionButtonProps {
  action: HighlightAction
  /** Closes the panel or card around the button. It runs before the action. */
  onDone: () => void
}

export function HighlightActionButton({ action, onDone }: HighlightActionButtonProps) {
  const { t } = useT('layout')
  const locale = useLocale()
  const paths = useWorkspacePaths()
  const { push } = useNavigationActions()
  switch (action.kind) {
    case 'external':
      // A real anchor leaves the navigation to the browser, so the click handler has nothing to
      // push and just closes the surroundings.
      return (
        <Button
          variant="outline"
          size="sm"
          render={<a href={action.href(locale)} target="_blank" rel="noopener noreferrer" />}
          onClick={onDone}
        >
          {t(($) => $.whats_new.action.learn_more)}
          <ArrowUpRight />
        </Button>
      )
    case 'command-palette':
      return (
        <Button
          variant="outline"
          size="sm"
          onClick={() => {
            onDone()
            // `getState()` reaches the store without subscribing, so this button does not render
            // again when the search opens or closes.
            useSearchStore.getState().setOpen(true)
          }}
        >
          {t(($) => $.whats_new.action.try)}
          <ActionShortcutKeycaps action="openSearch" />
        </Button>
      )
    default:
      // The remaining kind carries `to`, which builds its route from the current workspace's
      // paths.
      return (
        <Button
          variant="outline"
          size="sm"
          onClick={() => {
            onDone()
            push(action.to(paths))
          }}
        >
          {t(($) => $.whats_new.action.open)}
          <ArrowRight />
        </Button>
      )
  }
}
