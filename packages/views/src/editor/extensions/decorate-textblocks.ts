import type { Node } from '@tiptap/pm/model'
import { Plugin, type PluginKey } from '@tiptap/pm/state'
import { Mapping, StepMap } from '@tiptap/pm/transform'
import { Decoration, DecorationSet, type DecorationAttrs } from '@tiptap/pm/view'
import { changedBlocks } from '../positions/changed-blocks.ts'

/** A range within a textblock, and the attributes of the element that is rendered around it. */
export interface DecoratedRange {
  start: number
  end: number
  attributes: DecorationAttrs
}

/** Returns all matches of a pattern in a textblock. */
export const findMatches = ({ content }: Node, pattern: RegExp, attributes: DecorationAttrs): DecoratedRange[] =>
  // Chips and images count as one letter, which is also their size in the document.
  Array.from(content.textBetween(0, content.size, '', '\uFFFC').matchAll(pattern), ({ 0: match, index }) => ({
    start: index,
    end: index + match.length,
    attributes,
  }))

/**
 * The maximum number of blocks that are decorated at once. The others follow when the browser is idle, so that
 * long texts open quickly.
 */
const PORTION = 200

export interface DecoratedText {
  decorations: DecorationSet
  /** Blocks after this position may not be decorated yet. */
  done: number
}

/** Decorates what `find` returns for each textblock. A change only affects the blocks in which it occurs. */
export function decorateTextblocks(
  key: PluginKey<DecoratedText>,
  find: (textblock: Node) => DecoratedRange[],
): Plugin<DecoratedText> {
  const known = new WeakMap<Node, DecoratedRange[]>()
  const rangesOf = (node: Node) => {
    const ranges = known.get(node) ?? find(node)
    known.set(node, ranges)
    return ranges
  }
  const decorate = (blocks: readonly Node[], start: number) => {
    const decorations: Decoration[] = []
    const visit = (node: Node, position: number) => {
      if (node.isTextblock)
        for (const { start: from, end, attributes } of rangesOf(node))
          decorations.push(Decoration.inline(position + 1 + from, position + 1 + end, attributes))
      else node.forEach((child, offset) => visit(child, position + 1 + offset))
    }
    let position = start
    for (const block of blocks) {
      visit(block, position)
      position += block.nodeSize
    }
    return decorations
  }
  const decorateNext = ({ decorations, done }: DecoratedText, doc: Node): DecoratedText => {
    const first = doc.resolve(done).index()
    const blocks = doc.children.slice(first, first + PORTION)
    const end = done + sizeOf(blocks)
    // Blocks that have changed meanwhile are already decorated.
    const others = decorations.remove(decorations.find(done, end))
    return { decorations: others.add(doc, decorate(blocks, done)), done: end }
  }

  return new Plugin<DecoratedText>({
    key,
    state: {
      init: (_, { doc }) => decorateNext({ decorations: DecorationSet.empty, done: 0 }, doc),
      apply: (transaction, decorated, { doc: before }, { doc }) => {
        if (transaction.getMeta(key)) return decorateNext(decorated, doc)
        if (!transaction.docChanged) return decorated
        // Changes by other users replace the whole document, so the steps don't tell what has changed. The documents are
        // compared instead.
        const { from, oldTo, newTo } = changedBlocks(before, doc)
        const start = sizeOf(doc.children.slice(0, from))
        const [removed, added] = [before.children.slice(from, oldTo), doc.children.slice(from, newTo)]
        const change = new StepMap([start, sizeOf(removed), sizeOf(added)])
        const now = added.slice(0, PORTION)
        const done = change.map(decorated.done)
        return {
          decorations: decorated.decorations.map(new Mapping([change]), doc).add(doc, decorate(now, start)),
          done: now.length < added.length ? Math.min(done, start + sizeOf(now)) : done,
        }
      },
    },
    props: { decorations: (state) => key.getState(state)?.decorations },
    view: (view) => {
      let request = 0
      const continueDecorating = () => {
        request = 0
        // Updating the text would interrupt the input method. The transaction at the end of the composition triggers this
        // again.
        if (!view.composing) view.dispatch(view.state.tr.setMeta(key, true))
      }
      const update = () => {
        if (!request && key.getState(view.state)!.done < view.state.doc.content.size)
          request = requestIdleCallback(continueDecorating)
      }
      update()
      return { update, destroy: () => cancelIdleCallback(request) }
    },
  })
}

const sizeOf = (blocks: readonly Node[]) => blocks.reduce((size, { nodeSize }) => size + nodeSize, 0)
