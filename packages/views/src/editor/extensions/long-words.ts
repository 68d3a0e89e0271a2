import { longWord } from '@quorvel/ui/markdown/long-word.ts'
import { Extension } from '@tiptap/core'
import { PluginKey } from '@tiptap/pm/state'
import { decorateTextblocks, type DecoratedText } from './decorate-textblocks.ts'

export const LongWords = Extension.create({
  name: 'longWords',
  addProseMirrorPlugins: () => [
    decorateTextblocks(new PluginKey<DecoratedText>('longWords'), ({ content, textContent }) =>
      longWord.test(textContent) ? [{ start: 0, end: content.size, attributes: { class: 'long-word' } }] : [],
    ),
  ],
})
