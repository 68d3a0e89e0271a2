import { useChatStore } from '@quorvel/core/chat/chat-store.ts'
import { isInTextField, typesCharacter } from '@quorvel/core/lib/text-field.ts'
import type { KeyboardEvent, MouseEvent } from 'react'
import { focusFromFrame } from '../../editor/composer/focus-from-frame.ts'

export const focusComposer = (): void => useChatStore.getState()?.focusComposer()

/** Event handlers for the chat window. After a click on a message or button, typing still goes to the message field. */
export const writeInComposer = {
  /** A click that hits no control focuses the message field, unless the user has just selected text. */
  onClick(event: MouseEvent): void {
    if (getSelection()?.isCollapsed !== false) focusFromFrame(event, focusComposer)
  },
  /** Focuses the message field on keydown, so that the browser inserts the character there. */
  onKeyDown(event: KeyboardEvent): void {
    const { target, currentTarget } = event
    const isInWindow = target instanceof Element && currentTarget.contains(target)
    if (typesCharacter(event) && isInWindow && !isInTextField(target)) focusComposer()
  },
}
