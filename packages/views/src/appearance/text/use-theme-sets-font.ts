import { useActiveTheme } from '@quorvel/core/appearance/active-theme.ts'
import { themeModeVariables } from '@quorvel/core/appearance/themes/theme-mode-variables.ts'
import { useAppliedMode } from '@quorvel/ui/colour-mode.tsx'
import { useMemo } from 'react'

/** Whether the current theme sets a font. It is then used instead of the default one. */
export function useThemeSetsFont(variable: 'font-ui' | 'font-mono'): boolean {
  const { css } = useActiveTheme()
  const mode = useAppliedMode()
  return useMemo(() => Object.hasOwn(themeModeVariables(css)[mode], variable), [css, mode, variable])
}
