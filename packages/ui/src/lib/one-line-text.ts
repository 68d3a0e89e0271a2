import type { ClipboardEvent } from 'react'

/** Replaces line breaks with spaces. For a `textarea` that wraps one long line but must not contain several. */
export const toOneLine = (text: string): string => text.replaceAll(/\s*[\r\n]\s*/g, ' ')

/** Joins the lines of a copied text. Keeps spaces at its start and end, which can separate it from the words around it. */
export const joinLines = (text: string): string => toOneLine(text.replaceAll(/^[\r\n]+|[\r\n]+$/g, ''))

/** Pastes several lines as one. If `onChange` removed their line breaks instead, the paste couldn't be undone. */
export function pasteAsOneLine(event: ClipboardEvent): void {
  const text = event.clipboardData.getData('text/plain')
  if (toOneLine(text) === text) return
  event.preventDefault()
  // Deprecated, but nothing else inserts text so that it can be undone.
  document.execCommand('insertText', false, joinLines(text))
}
