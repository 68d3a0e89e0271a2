import { configStore } from '@quorvel/core/config/config-store.ts'
import { applyUpdate, Doc } from 'yjs'
import { createDocumentCodec } from '../../editor/schema/create-document-codec.ts'

/** Undefined for a text that can't be read or written. */
function attempt<Value>(work: (codec: ReturnType<typeof createDocumentCodec>) => Value): Value | undefined {
  try {
    const { cdnDomain } = configStore.getState()
    return work(createDocumentCodec({ cdnDomain }))
  } catch {
    return undefined
  }
}

export const markdownOf = (ydoc: Doc): string | undefined => attempt((codec) => codec.ydocToMarkdown(ydoc))

/** A Markdown text as the shared document would write it. */
export const normalized = (markdown: string): string | undefined =>
  attempt(({ parse, serialize }) => serialize(parse(markdown)))

export const updateOf = (state: string): Uint8Array =>
  Uint8Array.from(atob(state), (character) => character.charCodeAt(0))

/** The text with which a session started. */
export const seedText = (state: string | undefined): string | undefined =>
  attempt((codec) => {
    if (!state) return undefined
    const seed = new Doc()
    applyUpdate(seed, updateOf(state))
    return codec.ydocToMarkdown(seed)
  })

/** What somebody at this page made of the text, in Markdown. Nothing when it says the same as `base`. */
export function editedContent({ edited, ydoc }: { edited: boolean; ydoc: Doc }, base: string): string | undefined {
  if (!edited) return undefined
  const [text, before] = [markdownOf(ydoc), normalized(base)]
  return text === before || before === undefined ? undefined : text
}
