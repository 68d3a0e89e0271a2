import type { TreeElement } from './markdown-tree.ts'

const CJK_SCRIPT = /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Hangul}]/u

/**
 * Finds emphasis such as `**重要。 **next`, which Markdown ignores because of the space before the closing asterisks.
 * Authors who write Chinese, Japanese or Korean expect it to work. Returns undefined if there is none.
 */
export function repairTextValue(value: string): (string | TreeElement)[] | undefined {
  const nodes: (string | TreeElement)[] = []
  let done = 0
  let from = 0
  while (value.length - from >= 2) {
    const opening = value.indexOf('**', from)
    if (opening < 0) break
    from = opening + 2
    const first = value[from]
    if (first === undefined || first === '*' || /\s/.test(first)) continue
    const closing = value.indexOf('**', from)
    if (closing < 0) break
    const after = value[closing + 2]
    if (after === undefined || /\s/.test(after) || !/[ \t]/.test(value[closing - 1]!)) continue
    const inner = value.slice(from, closing).replace(/[ \t]+$/, '')
    if (!CJK_SCRIPT.test(inner)) continue
    if (opening > done) nodes.push(value.slice(done, opening))
    nodes.push({ tag: 'strong', props: {}, children: [inner] }, value.slice(from + inner.length, closing))
    done = from = closing + 2
  }
  if (nodes.length === 0) return undefined
  return done < value.length ? [...nodes, value.slice(done)] : nodes
}
