/*
 * Draws the bar of key hints below the palette's list. `mode` picks the hints: the root shows
 * opening in a new tab and the query prefixes, while a page shows Backspace for going back.
 * Nothing here handles a key, so a change to the key handling in `PaletteFrame` has to be repeated
 * here by hand.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { createShortcutChord } from '@quorvel/core/shortcuts/shortcut-chord.ts'
import { useIsGuest } from '@quorvel/core/workspace/members.ts'
import { Kbd } from '@quorvel/ui/components/kbd.tsx'
import type { ReactNode } from 'react'
import { ShortcutKeycaps } from '../../layout/keycaps/shortcut-keycaps.tsx'

/**
 * Built once when the module loads, so each render passes the same chord objects.
 */
const keys = {
  up: createShortcutChord('Up'),
  down: createShortcutChord('Down'),
  enter: createShortcutChord('Enter'),
  backspace: createShortcutChord('Backspace'),
}
/** The same modifier that `resolveClickIntent` maps to a new tab. */
const OPEN_IN_TAB = createShortcutChord('Enter', { primary: true })

/** Shows the palette's keyboard shortcuts. */
export function PaletteFooter({ mode }: { mode: 'root' | 'page' }) {
  const { t } = useT('search')
  // Guests don't get the hint for the `@` prefix.
  const isGuest = useIsGuest(useWorkspaceId())
  return (
    <div className="flex h-9 flex-none items-center gap-3.5 overflow-hidden border-t bg-surface-sunken px-4 text-caption whitespace-nowrap text-muted-foreground">
      <Hint label={t(($) => $.footer.navigate)}>
        <ShortcutKeycaps shortcut={keys.up} decorative />
        <ShortcutKeycaps shortcut={keys.down} decorative />
      </Hint>
      <Hint label={t(($) => $.footer.select)}>
        <ShortcutKeycaps shortcut={keys.enter} decorative />
      </Hint>
      {mode === 'root' && (
        <Hint label={t(($) => $.footer.open_in_new_tab)}>
          <ShortcutKeycaps shortcut={OPEN_IN_TAB} decorative />
        </Hint>
      )}
      <span className="ml-auto hidden items-center gap-3.5 sm:flex">
        {mode === 'page' ? (
          <Hint label={t(($) => $.footer.back)}>
            <ShortcutKeycaps shortcut={keys.backspace} decorative />
          </Hint>
        ) : (
          <>
            <PrefixHint prefix=">" label={t(($) => $.footer.prefix_commands)} />
            <PrefixHint prefix="#" label={t(($) => $.footer.prefix_issues)} />
            {!isGuest && <PrefixHint prefix="@" label={t(($) => $.footer.prefix_people)} />}
          </>
        )}
      </span>
    </div>
  )
}

/**
 * The keys sit closer to each other than to the label, so that Up and Down read as one hint.
 */
const Hint = ({ label, children }: { label: string; children: ReactNode }) => (
  <span className="flex items-center gap-1.5">
    <span className="flex items-center gap-0.5">{children}</span>
    {label}
  </span>
)

/**
 * The prefix character is hidden from assistive technology, which leaves the label to be read.
 */
const PrefixHint = ({ prefix, label }: { prefix: string; label: string }) => (
  <Hint label={label}>
    <Kbd aria-hidden compact>
      {prefix}
    </Kbd>
  </Hint>
)
