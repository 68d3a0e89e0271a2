import { wideGap } from '@quorvel/ui/markdown/wide-gap.ts'
import type { Node } from '@tiptap/pm/model'
import { type Plugin, PluginKey } from '@tiptap/pm/state'
import { decorateTextblocks, type DecoratedRange, type DecoratedText } from '../decorate-textblocks.ts'
import type { CodeGrammars } from './code-lowlight.ts'

type Token = ReturnType<CodeGrammars['highlight']>['children'][number]

/** Returns the highlighted ranges of a code block. */
export function highlightSpans(node: Node, grammars: CodeGrammars, defaultLanguage?: string | null): DecoratedRange[] {
  const language = node.attrs['language'] || defaultLanguage
  const code = node.textContent
  const tree =
    language && grammars.registered(language) ? grammars.highlight(language, code) : grammars.highlightAuto(code)
  const spans: DecoratedRange[] = []
  let offset = 0
  const walk = (tokens: readonly Token[], classes: string[]) => {
    for (const token of tokens) {
      if (token.type === 'element') {
        const own = token.properties['className']
        walk(token.children, Array.isArray(own) ? [...classes, ...own.map(String)] : classes)
      }
      if (token.type !== 'text') continue
      const end = offset + token.value.length
      if (classes.length > 0 && end > offset)
        spans.push({ start: offset, end, attributes: { class: classes.join(' ') } })
      offset = end
    }
  }
  walk(tree.children, [])
  if (wideGap.test(code))
    spans.push({ start: 0, end: code.length, attributes: { class: 'wrap-anywhere whitespace-pre-wrap' } })
  return spans
}

export const codeHighlightKey = new PluginKey<DecoratedText>('codeHighlight')

/** Highlights all nodes of type `name`. */
export const codeHighlightPlugin = (
  name: string,
  grammars: CodeGrammars,
  defaultLanguage?: string | null,
): Plugin<DecoratedText> =>
  decorateTextblocks(codeHighlightKey, (node) =>
    node.type.name === name ? highlightSpans(node, grammars, defaultLanguage) : [],
  )
