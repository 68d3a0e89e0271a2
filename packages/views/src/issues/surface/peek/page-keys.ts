import {
  isEditableShortcutTarget,
  isImeComposing,
  isPortalLayerShortcutTarget,
  isWithin,
} from '@quorvel/core/shortcuts/shortcut-target.ts'
import { useModalStore } from '../../../modals/modal-store.ts'

/** Whether a key pressed without others may act on the issues of a page, rather than on a text, a menu or a dialog. */
export const isPlainPageKey = (event: KeyboardEvent): boolean =>
  !event.defaultPrevented &&
  !event.repeat &&
  !isImeComposing(event) &&
  !(event.metaKey || event.ctrlKey || event.altKey || event.shiftKey) &&
  !isEditableShortcutTarget(event.target) &&
  !isPortalLayerShortcutTarget(event.target) &&
  useModalStore.getState().modal === null

const rolesOf = (...names: string[]) => names.map((name) => `[role=${name}]`).join()

/** Whether Space presses what has the focus. */
export const isControlTarget = (target: EventTarget | null): boolean =>
  isWithin(
    target,
    `button, summary, input, select, audio, video, ${rolesOf('button', 'checkbox', 'switch', 'radio', 'tab', 'slider', 'option')}`,
  )

/** Whether the arrow keys already mean something to what has the focus. */
export const isArrowWidgetTarget = (target: EventTarget | null): boolean =>
  isWithin(
    target,
    `input, select, audio, video, ${rolesOf('tablist', 'radiogroup', 'slider', 'spinbutton', 'toolbar', 'menubar', 'tree', 'separator')}`,
  )
