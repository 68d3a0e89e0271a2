/*
 * Reads which marks and blocks are active in the selection and keeps that value current for the
 * toolbar. The editor's transactions trigger each new reading.
 */
import type { Editor } from '@tiptap/core'
import { useEffect, useState } from 'react'

/**
 * The type, the reading and the comparison all derive from this list, so a new name needs adding
 * just here.
 */
const names = [
  'bold',
  'italic',
  'strike',
  'code',
  'codeBlock',
  'highlight',
  'link',
  'blockquote',
  'bulletList',
  'orderedList',
  'taskList',
  'table',
] as const

type Active = Record<(typeof names)[number], boolean>
export type Formatting = Active & { headingLevel: number | undefined }

const ask = (isActive: (name: string) => boolean) =>
  Object.fromEntries(names.map((name) => [name, isActive(name)])) as Active

const readFormatting = (editor: Editor): Formatting => ({
  ...ask((name) => editor.isActive(name)),
  headingLevel: editor.isActive('heading') ? Number(editor.getAttributes('heading')['level']) : undefined,
})

/**
 * Returns the formatting of the selection. Without one, returns the last value, so that the menu doesn't change
 * while it fades out.
 */
export function useFormatting(editor: Editor): Formatting {
  const [formatting, setFormatting] = useState(() => readFormatting(editor))
  useEffect(() => {
    const read = () => {
      // A collapsed selection keeps the held value.
      if (editor.state.selection.empty) return
      const next = readFormatting(editor)
      // Transactions also come with each typed letter. Returning the held object spares the
      // toolbar a render when nothing changed.
      setFormatting((held) => (isEqual(held, next) ? held : next))
    }
    editor.on('transaction', read)
    return () => void editor.off('transaction', read)
  }, [editor])
  return formatting
}

const isEqual = (held: Formatting, next: Formatting) =>
  held.headingLevel === next.headingLevel && names.every((name) => held[name] === next[name])
