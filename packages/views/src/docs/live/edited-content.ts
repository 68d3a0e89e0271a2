import { configStore } from '@quorvel/core/config/config-store.ts'
import { createDocumentCodec } from '../../editor/schema/create-document-codec.ts'
import type { DocSession } from './doc-session.ts'

/** What somebody at this page made of the text, in Markdown. Nothing when it says the same as `base`. */
export function editedContent({ edited, ydoc }: Pick<DocSession, 'edited' | 'ydoc'>, base: string): string | undefined {
  if (!edited) return undefined
  try {
    const { cdnDomain } = configStore.getState()
    const { parse, serialize, ydocToMarkdown } = createDocumentCodec({ cdnDomain })
    const text = ydocToMarkdown(ydoc)
    return text === serialize(parse(base)) ? undefined : text
  } catch {
    return undefined
  }
}
