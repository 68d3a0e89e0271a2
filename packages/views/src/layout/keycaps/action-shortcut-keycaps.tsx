import type { ShortcutActionId } from '@quorvel/core/shortcuts/shortcut-actions.ts'
import { useShortcut } from '@quorvel/core/shortcuts/shortcut-store.ts'
import { ShortcutKeycaps, type ShortcutKeycapsProps } from './shortcut-keycaps.tsx'

interface ActionShortcutKeycapsProps extends Omit<ShortcutKeycapsProps, 'shortcut'> {
  action: ShortcutActionId
}

/** The keys that an action has now; nothing without any. Mostly they stand beside the action's name, so they are decorative. */
export function ActionShortcutKeycaps({ action, decorative = true, ...props }: ActionShortcutKeycapsProps) {
  const shortcut = useShortcut(action)
  return shortcut && <ShortcutKeycaps shortcut={shortcut} decorative={decorative} {...props} />
}
