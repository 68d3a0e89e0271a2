import { configStore } from '@quorvel/core/config/config-store.ts'
import { base64ToBytes } from '@quorvel/core/lib/base64.ts'
import { applyUpdate, Doc } from 'yjs'
import { createDocumentCodec } from '../../editor/schema/create-document-codec.ts'

/** Returns undefined if the text can't be parsed or serialized. */
function attempt<Value>(work: (codec: ReturnType<typeof createDocumentCodec>) => Value): Value | undefined {
  try {
    const { cdnDomain } = configStore.getState()
    return work(createDocumentCodec({ cdnDomain }))
  } catch {
    return undefined
  }
}

export const markdownOf = (ydoc: Doc): string | undefined => attempt((codec) => codec.ydocToMarkdown(ydoc))

/** Parses and serializes Markdown, to compare it with the text of a shared document. */
export const normalized = (markdown: string): string | undefined =>
  attempt(({ parse, serialize }) => serialize(parse(markdown)))

/** The Markdown of a ticket's saved state. */
export const seedText = (state: string | undefined): string | undefined =>
  attempt((codec) => {
    if (!state) return undefined
    const seed = new Doc()
    applyUpdate(seed, base64ToBytes(state))
    return codec.ydocToMarkdown(seed)
  })

/** The Markdown of a text that was edited in this window. Undefined if it doesn't differ from `base`. */
export function editedContent({ edited, ydoc }: { edited: boolean; ydoc: Doc }, base: string): string | undefined {
  if (!edited) return undefined
  const [text, before] = [markdownOf(ydoc), normalized(base)]
  return text === before || before === undefined ? undefined : text
}
