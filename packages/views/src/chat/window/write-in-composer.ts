import { useChatStore } from '@quorvel/core/chat/chat-store.ts'
import { isInTextField, typesCharacter } from '@quorvel/core/lib/text-field.ts'
import type { KeyboardEvent, MouseEvent } from 'react'
import { focusFromFrame } from '../../editor/composer/focus-from-frame.ts'

const focusComposer = () => useChatStore.getState()?.focusComposer()

/** Handlers for the chat window. Whoever has pressed a message, or a button of the window, can go on writing. */
export const writeInComposer = {
  /** A press beside the controls puts the caret into the message field, unless it has selected a text. */
  onClick(event: MouseEvent): void {
    if (getSelection()?.isCollapsed !== false) focusFromFrame(event, focusComposer)
  },
  /** The message field has the focus before the browser types the character. */
  onKeyDown(event: KeyboardEvent): void {
    const { target, currentTarget } = event
    const isInWindow = target instanceof Element && currentTarget.contains(target)
    if (typesCharacter(event) && isInWindow && !isInTextField(target)) focusComposer()
  },
}
