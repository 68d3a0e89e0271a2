import { longWordPart } from '@quorvel/ui/lib/long-word.tsx'
import { Extension } from '@tiptap/core'
import { PluginKey } from '@tiptap/pm/state'
import { decorateTextblocks, findMatches, type DecoratedText } from './decorate-textblocks.ts'

export const LongWords = Extension.create({
  name: 'longWords',
  addProseMirrorPlugins: () => [
    decorateTextblocks(new PluginKey<DecoratedText>('longWords'), (textblock) =>
      findMatches(textblock, longWordPart, { class: 'long-word-part' }),
    ),
  ],
})
