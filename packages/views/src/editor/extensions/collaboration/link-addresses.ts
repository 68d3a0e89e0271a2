import { detectLinks } from '@quorvel/ui/markdown/detect-links.ts'
import { Extension } from '@tiptap/core'
import type { Node } from '@tiptap/pm/model'
import { PluginKey } from '@tiptap/pm/state'
import { decorateTextblocks, type DecoratedRange, type DecoratedText } from '../decorate-textblocks.ts'
import { isSkippedTextNode } from '../identifier/identifier-candidates.ts'

function findAddresses(textblock: Node): DecoratedRange[] {
  const found: DecoratedRange[] = []
  textblock.forEach(({ text, marks }, offset) => {
    if (!text || isSkippedTextNode(marks, textblock)) return
    for (const { kind, target, start, end } of detectLinks(text))
      if (kind === 'url')
        found.push({ start: offset + start, end: offset + end, attributes: { nodeName: 'a', href: target } })
  })
  return found
}

/**
 * Renders URLs in a shared text as links. Other texts get their links when their Markdown is parsed, but a shared text is
 * parsed only once, before anybody writes in it. The text itself doesn't change.
 */
export const LinkAddresses = Extension.create({
  name: 'linkAddresses',
  addProseMirrorPlugins: () => [decorateTextblocks(new PluginKey<DecoratedText>('linkAddresses'), findAddresses)],
})
