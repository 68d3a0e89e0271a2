import { useActiveTheme } from '@quorvel/core/appearance/active-theme.ts'
import { themeModeVariables } from '@quorvel/core/appearance/themes/theme-mode-variables.ts'
import { useAppliedMode } from '@quorvel/ui/colour-mode.tsx'
import { useMemo } from 'react'

/** Whether the theme in effect brings a face of its own. It then stands in for the default choice, which names none. */
export function useThemeSetsFont(variable: 'font-ui' | 'font-mono'): boolean {
  const { css } = useActiveTheme()
  const mode = useAppliedMode()
  return useMemo(() => Object.hasOwn(themeModeVariables(css)[mode], variable), [css, mode, variable])
}
