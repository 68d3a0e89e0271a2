import type { ThemeRecord } from '@quorvel/core/appearance/themes/theme-record.ts'

interface ThemeSwatchProps {
  theme: ThemeRecord
  mode: 'light' | 'dark'
}

// placeholder: the theme's frame, page, text and accent, drawn from its own variables
export const ThemeSwatch = ({ theme, mode }: ThemeSwatchProps) => (
  <span
    aria-hidden
    data-theme-swatch={theme.id}
    data-swatch-mode={mode}
    className="h-4 w-6 flex-none rounded-xs border border-surface-border bg-muted"
  />
)
