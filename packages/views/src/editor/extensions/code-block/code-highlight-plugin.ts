import type { Node } from '@tiptap/pm/model'
import { Plugin, PluginKey } from '@tiptap/pm/state'
import { Mapping, StepMap } from '@tiptap/pm/transform'
import { Decoration, DecorationSet } from '@tiptap/pm/view'
import { changedBlocks } from '../../positions/changed-blocks.ts'
import type { CodeGrammars } from './code-lowlight.ts'

export interface HighlightSpan {
  start: number
  end: number
  /** The highlighting classes. */
  classes: string
}

type Token = ReturnType<CodeGrammars['highlight']>['children'][number]

/** Returns the highlighted ranges of a code block. */
export function highlightSpans(node: Node, grammars: CodeGrammars, defaultLanguage?: string | null): HighlightSpan[] {
  const language = node.attrs['language'] || defaultLanguage
  const code = node.textContent
  const tree =
    language && grammars.registered(language) ? grammars.highlight(language, code) : grammars.highlightAuto(code)
  const spans: HighlightSpan[] = []
  let offset = 0
  const walk = (tokens: readonly Token[], classes: string[]) => {
    for (const token of tokens) {
      if (token.type === 'element') {
        const own = token.properties['className']
        walk(token.children, Array.isArray(own) ? [...classes, ...own.map(String)] : classes)
      }
      if (token.type !== 'text') continue
      const end = offset + token.value.length
      if (classes.length > 0 && end > offset) spans.push({ start: offset, end, classes: classes.join(' ') })
      offset = end
    }
  }
  walk(tree.children, [])
  return spans
}

/**
 * The maximum number of blocks that are highlighted at once. The others follow when the browser is idle, so that
 * long texts open quickly.
 */
const PORTION = 200

interface Colours {
  decorations: DecorationSet
  /** Blocks after this position may not be highlighted yet. */
  done: number
}

export const codeHighlightKey = new PluginKey<Colours>('codeHighlight')

/** Highlights all nodes of type `name`. A change only affects the blocks in which it occurs. */
export function codeHighlightPlugin(
  name: string,
  grammars: CodeGrammars,
  defaultLanguage?: string | null,
): Plugin<Colours> {
  const known = new WeakMap<Node, HighlightSpan[]>()
  const spansOf = (node: Node) => {
    const spans = known.get(node) ?? highlightSpans(node, grammars, defaultLanguage)
    known.set(node, spans)
    return spans
  }
  const decorate = (blocks: readonly Node[], start: number) => {
    const decorations: Decoration[] = []
    const visit = (node: Node, position: number) => {
      if (node.type.name === name)
        for (const { start: from, end, classes } of spansOf(node))
          decorations.push(Decoration.inline(position + 1 + from, position + 1 + end, { class: classes }))
      else if (!node.isTextblock) node.forEach((child, offset) => visit(child, position + 1 + offset))
    }
    let position = start
    for (const block of blocks) {
      visit(block, position)
      position += block.nodeSize
    }
    return decorations
  }
  const colourNext = ({ decorations, done }: Colours, doc: Node): Colours => {
    const first = doc.resolve(done).index()
    const blocks = doc.children.slice(first, first + PORTION)
    const end = done + sizeOf(blocks)
    // Blocks that have changed meanwhile are already highlighted.
    const others = decorations.remove(decorations.find(done, end))
    return { decorations: others.add(doc, decorate(blocks, done)), done: end }
  }

  return new Plugin<Colours>({
    key: codeHighlightKey,
    state: {
      init: (_, { doc }) => colourNext({ decorations: DecorationSet.empty, done: 0 }, doc),
      apply: (transaction, colours, { doc: before }, { doc }) => {
        if (transaction.getMeta(codeHighlightKey)) return colourNext(colours, doc)
        if (!transaction.docChanged) return colours
        // Changes by other users replace the whole document, so the steps don't tell what has changed. The documents are
        // compared instead.
        const { from, oldTo, newTo } = changedBlocks(before, doc)
        const start = sizeOf(doc.children.slice(0, from))
        const [removed, added] = [before.children.slice(from, oldTo), doc.children.slice(from, newTo)]
        const change = new StepMap([start, sizeOf(removed), sizeOf(added)])
        const now = added.slice(0, PORTION)
        const done = change.map(colours.done)
        return {
          decorations: colours.decorations.map(new Mapping([change]), doc).add(doc, decorate(now, start)),
          done: now.length < added.length ? Math.min(done, start + sizeOf(now)) : done,
        }
      },
    },
    props: { decorations: (state) => codeHighlightKey.getState(state)?.decorations },
    view: (view) => {
      let request = 0
      const colour = () => {
        request = 0
        // Updating the text would interrupt the input method. The transaction at the end of the composition triggers this
        // again.
        if (!view.composing) view.dispatch(view.state.tr.setMeta(codeHighlightKey, true))
      }
      const update = () => {
        if (!request && codeHighlightKey.getState(view.state)!.done < view.state.doc.content.size)
          request = requestIdleCallback(colour)
      }
      update()
      return { update, destroy: () => cancelIdleCallback(request) }
    },
  })
}

const sizeOf = (blocks: readonly Node[]) => blocks.reduce((size, { nodeSize }) => size + nodeSize, 0)
