import { Extension } from '@tiptap/core'
import { PluginKey } from '@tiptap/pm/state'
import { decorateTextblocks, findMatches, type DecoratedText } from './decorate-textblocks.ts'

/** Characters that change the direction of the text after them. */
const directionCharacters = /[\u202A-\u202E\u2066-\u2069]/g

/**
 * Keeps these characters without effect, so that words are displayed in the order in which they are copied. They are removed when a text
 * is parsed, but people can also type or paste them.
 */
export const ReadingOrder = Extension.create({
  name: 'readingOrder',
  addProseMirrorPlugins: () => [
    decorateTextblocks(new PluginKey<DecoratedText>('readingOrder'), (textblock) =>
      findMatches(textblock, directionCharacters, { style: 'unicode-bidi: isolate' }),
    ),
  ],
})
