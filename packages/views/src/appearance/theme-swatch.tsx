import type { ThemeRecord } from '@quorvel/core/appearance/themes/theme-record.ts'
import { swatchTokens } from './theme-swatch-tokens.ts'

interface ThemeSwatchProps {
  theme: ThemeRecord
  mode: 'light' | 'dark'
}

/** A small icon with a theme's colours for the window frame, page, text and accent. */
export function ThemeSwatch({ theme, mode }: ThemeSwatchProps) {
  const tokens = swatchTokens(theme, mode)
  return (
    <span
      aria-hidden
      data-theme-swatch={theme.id}
      data-swatch-mode={mode}
      className="inline-flex h-4 w-6 flex-none rounded-xs p-[2px]"
      style={{ background: tokens['app-shell'] }}
    >
      <span
        className="flex flex-1 flex-col justify-center gap-[2px] rounded-[2px]"
        style={{ background: tokens['page-canvas'], boxShadow: `inset 0 0 0 0.5px ${tokens['surface-border']}` }}
      >
        <span className="h-[2px] w-3/5" style={{ background: tokens.foreground }} />
        <span className="h-[2px] w-2/5" style={{ background: tokens.brand }} />
      </span>
    </span>
  )
}
