import type { ThemeRecord } from '@quorvel/core/appearance/themes/theme-record.ts'
import { cn } from '@quorvel/core/lib/cn.ts'

interface ThemePreviewProps {
  theme: ThemeRecord
  mode: 'light' | 'dark'
  className?: string
}

// placeholder: a small application window, drawn from the theme's own variables
export const ThemePreview = ({ theme, className }: ThemePreviewProps) => (
  <span aria-hidden data-theme-preview={theme.id} className={cn('block bg-muted', className)} />
)
