import { longWordPart } from '@quorvel/ui/lib/long-word.tsx'
import { Extension } from '@tiptap/core'
import { PluginKey } from '@tiptap/pm/state'
import { decorateTextblocks, type DecoratedText } from './decorate-textblocks.ts'

export const LongWords = Extension.create({
  name: 'longWords',
  addProseMirrorPlugins: () => [
    decorateTextblocks(new PluginKey<DecoratedText>('longWords'), ({ content }) =>
      // Chips and images count as one letter, which is also their size in the document.
      Array.from(content.textBetween(0, content.size, '', '\uFFFC').matchAll(longWordPart), ({ 0: part, index }) => ({
        start: index,
        end: index + part.length,
        attributes: { class: 'long-word-part' },
      })),
    ),
  ],
})
