/*
 * Renders a searchable sheet of shortcuts, arranged in groups. The hook derives the groups on each
 * render from the fixed group table, the user's overrides, the guest status, the current path and
 * the search text, while the dialog holds only the search text and draws the result. Rows without
 * a key combination and groups without rows are removed before drawing, so an empty result means
 * that nothing matched.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import type { ShortcutChord } from '@quorvel/core/shortcuts/shortcut-chord.ts'
import { resolveShortcut, useShortcutStore } from '@quorvel/core/shortcuts/shortcut-store.ts'
import { useIsGuest } from '@quorvel/core/workspace/members.ts'
import { Dialog, DialogContent, DialogTitle } from '@quorvel/ui/components/dialog.tsx'
import { SearchField } from '@quorvel/ui/components/search-field.tsx'
import { Keyboard } from 'lucide-react'
import { useState } from 'react'
import { ShortcutKeycaps } from '../../layout/keycaps/shortcut-keycaps.tsx'
import type { ModalProps } from '../../modals/modal-props.ts'
import { AppLink } from '../../navigation/app-link.tsx'
import { useNavigation } from '../../navigation/navigation-context.tsx'
import { isShortcutActionAvailable } from '../global-shortcuts/global-shortcuts.tsx'
import { SHORTCUT_GROUPS, shortcutGroupsOf, type ShortcutSheetRow } from './shortcut-groups.ts'

/**
 * The common form of both kinds of row. An empty chords list marks a row that must not be shown.
 */
interface ShownRow {
  id: string
  label: string
  chords: ShortcutChord[]
}

/** Returns the shortcuts that match the search. The groups of the current page come first. */
function useShownGroups(search: string) {
  const { t } = useT('settings')
  const { pathname } = useNavigation()
  const paths = useWorkspacePaths()
  const isGuest = useIsGuest(useWorkspaceId())
  const overrides = useShortcutStore((state) => state.overrides)
  // The order of these ids matters, because rank uses their position.
  const current = shortcutGroupsOf(pathname, paths)
  // An empty needle is contained in any label, so a blank search keeps each row that has a chord.
  // Only labels are searched, not the keys.
  const needle = search.trim().toLocaleLowerCase()

  const toRow = (row: ShortcutSheetRow): ShownRow => {
    const { id } = row
    // Fixed rows bring their own chords, possibly several, and skip both the overrides and the
    // check for guests.
    if (row.kind === 'fixed') return { id, label: t(($) => $.shortcuts.cheatsheet.rows[id]), chords: row.chords }
    // An action that is unavailable to this user, or that resolves to no chord, gets an empty list
    // here and is filtered out below.
    const chord = isShortcutActionAvailable(id, isGuest) ? resolveShortcut(overrides, row.id) : null
    return { id, label: t(($) => $.shortcuts.actions[id].label), chords: chord ? [chord] : [] }
  }
  // Groups of the current page rank by their position, and the others share the next number. If
  // current is ['b', 'a'], then b ranks 0, a ranks 1 and c and d both rank 2. The sort is stable,
  // so c and d keep their order from the table.
  const rank = ({ id }: { id: string }) => (current.includes(id) ? current.indexOf(id) : current.length)
  // toSorted returns a new array; sorting in place would reorder the shared table for later
  // renders. Groups are checked for emptiness last, because only the row filter shows which of
  // them have anything left.
  return SHORTCUT_GROUPS.toSorted((one, other) => rank(one) - rank(other))
    .map(({ id, rows }) => ({
      id,
      isCurrent: current.includes(id),
      rows: rows
        .map(toRow)
        .filter(({ label, chords }) => chords.length > 0 && label.toLocaleLowerCase().includes(needle)),
    }))
    .filter(({ rows }) => rows.length > 0)
}

/** Lists all keyboard shortcuts. They can be changed in the settings. */
export default function KeyboardShortcutsModal({ open, onClose, onOpenChangeComplete }: ModalProps) {
  const { t } = useT('settings')
  // The link in the footer adds the query for the shortcuts tab to this path, and closes the
  // dialog when it is clicked.
  const settingsPage = useWorkspacePaths().settings()
  const [search, setSearch] = useState('')
  const groups = useShownGroups(search)
  return (
    <Dialog open={open} onOpenChange={(next) => !next && onClose()} onOpenChangeComplete={onOpenChangeComplete}>
      <DialogContent className="flex max-h-[min(40rem,85%)] flex-col gap-0 overflow-hidden p-0 sm:max-w-4xl">
        <header className="flex flex-none flex-wrap items-center gap-x-6 gap-y-3 border-b border-border p-4 pr-14">
          <DialogTitle>{t(($) => $.shortcuts.cheatsheet.title)}</DialogTitle>
          <SearchField
            label={t(($) => $.shortcuts.search_placeholder)}
            value={search}
            onValueChange={setSearch}
            className="h-(--button-height-sm) min-w-48 flex-1"
          />
        </header>
        <div className="min-h-0 flex-1 overflow-y-auto p-4">
          {groups.length === 0 ? (
            <p className="py-10 text-center text-muted-foreground">{t(($) => $.shortcuts.no_results)}</p>
          ) : (
            <div className="grid gap-x-8 gap-y-6 sm:grid-cols-2 lg:grid-cols-3">
              {groups.map(({ id, isCurrent, rows }) => (
                <section key={id} aria-labelledby={`shortcuts-group-${id}`}>
                  <h3 id={`shortcuts-group-${id}`} className="mb-1 text-caption font-medium text-faint-foreground">
                    {t(($) => $.shortcuts.cheatsheet.groups[id])}
                    {isCurrent && ` · ${t(($) => $.shortcuts.cheatsheet.current_page)}`}
                  </h3>
                  <ul>
                    {rows.map((row) => (
                      <li key={row.id} className="flex min-h-8 items-center gap-3 py-1">
                        <span className="min-w-0 flex-1">{row.label}</span>
                        {row.chords.map((chord) => (
                          <ShortcutKeycaps key={chord.key} shortcut={chord} thenLabel={t(($) => $.shortcuts.then)} />
                        ))}
                      </li>
                    ))}
                  </ul>
                </section>
              ))}
            </div>
          )}
        </div>
        <footer className="flex flex-none items-center gap-2 border-t border-border bg-surface-sunken px-4 py-2.5 text-caption text-muted-foreground">
          <Keyboard size={14} aria-hidden />
          <p>
            {t(($) => $.shortcuts.cheatsheet.footer_prefix)}
            <AppLink
              href={`${settingsPage}?tab=shortcuts`}
              className="text-foreground underline underline-offset-2"
              onClick={onClose}
            >
              {t(($) => $.shortcuts.cheatsheet.footer_link)}
            </AppLink>
            {t(($) => $.shortcuts.cheatsheet.footer_suffix)}
          </p>
        </footer>
      </DialogContent>
    </Dialog>
  )
}
