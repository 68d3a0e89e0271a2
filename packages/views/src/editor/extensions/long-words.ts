/*
 * Puts CSS classes on the parts of long words and on long gaps in the editor's text, using one
 * plugin for both.
 */
import { longWordPart } from '@quorvel/ui/lib/long-word.tsx'
import { longGap } from '@quorvel/ui/markdown/wide-gap.ts'
import { Extension } from '@tiptap/core'
import { PluginKey } from '@tiptap/pm/state'
import { decorateTextblocks, findMatches, type DecoratedText } from './decorate-textblocks.ts'

export const LongWords = Extension.create({
  name: 'longWords',
  // Both patterns run over the same textblock, and their matches are returned as one list.
  addProseMirrorPlugins: () => [
    decorateTextblocks(new PluginKey<DecoratedText>('longWords'), (textblock) => [
      ...findMatches(textblock, longWordPart, { class: 'long-word-part' }),
      ...findMatches(textblock, longGap, { class: 'long-gap' }),
    ]),
  ],
})
