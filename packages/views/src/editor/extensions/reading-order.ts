import { directionMarks } from '@quorvel/core/lib/direction-marks.ts'
import { Extension } from '@tiptap/core'
import { PluginKey } from '@tiptap/pm/state'
import { decorateTextblocks, findMatches, type DecoratedText } from './decorate-textblocks.ts'

/**
 * Disables direction marks, so that words are displayed in the order in which they are copied. The marks are removed when a text is
 * parsed, but people can also type or paste them.
 */
export const ReadingOrder = Extension.create({
  name: 'readingOrder',
  addProseMirrorPlugins: () => [
    decorateTextblocks(new PluginKey<DecoratedText>('readingOrder'), (textblock) =>
      findMatches(textblock, directionMarks, { style: 'unicode-bidi: isolate' }),
    ),
  ],
})
