import type { ShortcutActionId } from '@quorvel/core/shortcuts/shortcut-actions.ts'
import { useShortcut } from '@quorvel/core/shortcuts/shortcut-store.ts'
import { ShortcutKeycaps, type ShortcutKeycapsProps } from './shortcut-keycaps.tsx'

interface ActionShortcutKeycapsProps extends Omit<ShortcutKeycapsProps, 'shortcut'> {
  action: ShortcutActionId
}

/**
 * Shows the current shortcut of an action, or nothing if it has none. Hidden from screen readers by default, because
 * the action's name is usually next to it.
 */
export function ActionShortcutKeycaps({ action, decorative = true, ...props }: ActionShortcutKeycapsProps) {
  const shortcut = useShortcut(action)
  return shortcut && <ShortcutKeycaps shortcut={shortcut} decorative={decorative} {...props} />
}
