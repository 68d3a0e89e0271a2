import type { ShortcutActionId } from '@quorvel/core/shortcuts/shortcut-actions.ts'
import { shortcutMatchesEvent } from '@quorvel/core/shortcuts/shortcut-event.ts'
import { getShortcut } from '@quorvel/core/shortcuts/shortcut-store.ts'
import { isPageShortcutEvent } from '@quorvel/core/shortcuts/shortcut-target.ts'
import { useEffect, useState } from 'react'
import { useModalStore } from '../../modals/modal-store.ts'

const VERBS = [
  'setIssueStatus',
  'setIssuePriority',
  'assignIssue',
  'setIssueDueDate',
  'moveIssueToProject',
  'setIssueLabels',
] as const satisfies ShortcutActionId[]
type Verb = (typeof VERBS)[number]

/** Opens an issue's pickers by the keys that the person has given them. Takes what a picker needs to know of it. */
// placeholder: the command palette does this for all pages, and for the issue under the keyboard cursor
export function useIssueVerbs(isEnabled: boolean) {
  const [opened, setOpened] = useState<Verb | null>(null)
  useEffect(() => {
    if (!isEnabled) return undefined
    const onKeyDown = (event: KeyboardEvent) => {
      if (!isPageShortcutEvent(event) || useModalStore.getState().modal !== null) return
      const verb = VERBS.find((id) => shortcutMatchesEvent(getShortcut(id), event))
      if (!verb) return
      event.preventDefault()
      setOpened(verb)
    }
    // After everybody at the document, whose keys come first.
    window.addEventListener('keydown', onKeyDown)
    return () => window.removeEventListener('keydown', onKeyDown)
  }, [isEnabled])
  return (verb: Verb) => ({
    open: opened === verb,
    onOpenChange: (isOpen: boolean) => setOpened((current) => (isOpen ? verb : current === verb ? null : current)),
  })
}
