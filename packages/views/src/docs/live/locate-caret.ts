import {
  createAbsolutePositionFromRelativePosition,
  createRelativePositionFromJSON,
  XmlElement,
  XmlText,
  type XmlFragment,
} from 'yjs'
import { isRecord } from '@quorvel/core/lib/is-record.ts'
import { COLLAB_FIELD } from '../../editor/schema/codec.ts'
import type { DocSession } from './doc-session.ts'

/** Returns the nearest heading above a collaborator's caret. `key` is their client id. */
export function locateCaret(
  { ydoc, provider }: Pick<DocSession, 'ydoc' | 'provider'>,
  key: number,
): string | undefined {
  const cursor: unknown = provider.awareness.getStates().get(key)?.['cursor']
  if (!isRecord(cursor) || !cursor['head']) return undefined
  const root = ydoc.getXmlFragment(COLLAB_FIELD)
  const blocks = root.toArray()
  const at = blockAt(ydoc, root, cursor['head'])
  if (at === undefined) return undefined
  for (const block of blocks.slice(0, at + 1).toReversed()) {
    const text = block instanceof XmlElement && block.nodeName === 'heading' ? plainText(block).trim() : ''
    if (text) return text
  }
  return undefined
}

function blockAt(ydoc: DocSession['ydoc'], root: XmlFragment, head: unknown): number | undefined {
  try {
    const place = createAbsolutePositionFromRelativePosition(createRelativePositionFromJSON(head), ydoc)
    if (!place) return undefined
    if (place.type === root) return place.index
    let node: { parent: unknown } | null = place.type
    while (node && node.parent !== root) node = node.parent as typeof node
    const at = (root.toArray() as unknown[]).indexOf(node)
    return at < 0 ? undefined : at
  } catch {
    return undefined // the position belongs to text that hasn't arrived yet
  }
}

function plainText(node: unknown): string {
  if (node instanceof XmlText)
    return (node.toDelta() as { insert: unknown }[])
      .map(({ insert }) => (typeof insert === 'string' ? insert : ''))
      .join('')
  return node instanceof XmlElement ? node.toArray().map(plainText).join('') : ''
}
