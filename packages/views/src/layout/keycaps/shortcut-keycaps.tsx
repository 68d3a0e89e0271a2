import { cn } from '@quorvel/core/lib/cn.ts'
import { formatShortcut, shortcutFirstStep, type ShortcutChord } from '@quorvel/core/shortcuts/shortcut-chord.ts'
import { getShortcutPlatform } from '@quorvel/core/shortcuts/shortcut-platform.ts'
import { Kbd, type KbdProps } from '@quorvel/ui/components/kbd.tsx'
import type { ReactNode } from 'react'
import { KbdGlyph } from './kbd-glyph.tsx'
import { isSingleCompactToken, shortcutTokens, type ShortcutToken } from './shortcut-tokens.ts'

export interface ShortcutKeycapsProps extends Pick<KbdProps, 'size' | 'className'> {
  shortcut: ShortcutChord
  platform?: ReturnType<typeof getShortcutPlatform>
  /** "pill" shows one keycap for the whole shortcut, "split" one for each key. */
  layout?: 'pill' | 'split'
  /** Hides the keys from screen readers. Use it where a label next to them already describes the shortcut. */
  decorative?: boolean
  /** The word between the two steps of a key sequence, such as "then". */
  thenLabel?: string
  keyClass?: string
}

export function renderTokenContent({ glyph, text, label }: ShortcutToken): ReactNode {
  if (glyph) return <KbdGlyph name={glyph} />
  const shown = text ?? label
  // Moves the comma up, because it would look off-centre in the keycap.
  return shown === ',' ? <span className="-translate-y-[0.04em]">,</span> : shown
}

/** Shows a keyboard shortcut as keycaps. */
export function ShortcutKeycaps({
  shortcut,
  platform = getShortcutPlatform(),
  size = 'sm',
  layout = 'pill',
  decorative = false,
  thenLabel,
  className,
  keyClass,
}: ShortcutKeycapsProps) {
  const outer = {
    'data-slot': 'shortcut-keycaps',
    className: cn('inline-flex flex-none items-center gap-1', className),
    ...(decorative ? { 'aria-hidden': true } : { role: 'img', 'aria-label': formatShortcut(shortcut, platform) }),
  }
  const { then } = shortcut
  if (then) {
    const step = (chord: ShortcutChord) => (
      <ShortcutKeycaps shortcut={chord} decorative {...{ platform, size, layout, keyClass }} />
    )
    return (
      <span {...outer} data-sequence="">
        {step(shortcutFirstStep(shortcut))}
        {thenLabel && <span className="text-caption text-muted-foreground">{thenLabel}</span>}
        {step(then)}
      </span>
    )
  }

  const tokens = shortcutTokens(shortcut, platform)
  const cap = { size, 'aria-hidden': true, className: keyClass }
  return (
    <span {...outer} data-layout={layout}>
      {layout === 'split' ? (
        tokens.map((token) => (
          <Kbd
            key={token.id}
            {...cap}
            title={token.label}
            data-shortcut-key={token.id}
            compact={isSingleCompactToken(token)}
          >
            {renderTokenContent(token)}
          </Kbd>
        ))
      ) : (
        <Kbd {...cap} compact={tokens.length === 1 && tokens.every(isSingleCompactToken)}>
          {tokens.map((token) => (
            <span key={token.id} title={token.label} data-shortcut-key={token.id} className="inline-flex items-center">
              {renderTokenContent(token)}
            </span>
          ))}
        </Kbd>
      )}
    </span>
  )
}
