import type { Node } from '@tiptap/pm/model'
import { changedBlocks } from '../positions/changed-blocks.ts'

/**
 * Measured heights by the block's text and width. With them, a long document has the same height when it is opened again, so
 * that its scroll position shows the same text.
 */
const measuredHeights = new Map<string, number>()
const MOST_MEASURED = 5000

const keyOf = ({ type, textContent }: Node, width: number) => `${Math.round(width)} ${type.name} ${textContent}`

/** Returns the height that a block with this text had, or else estimates it from the length of the text. */
const estimate = (block: Node, width: number) =>
  measuredHeights.get(keyOf(block, width)) ?? 32 + 22 * Math.floor((block.nodeSize * 7) / width)

/**
 * The heights of a text's blocks, including the space above each. They are measured once the block was rendered,
 * and estimated before.
 */
export class BlockHeights {
  #document: Node
  #width: number
  #heights: number[]

  constructor(document: Node, width: number) {
    this.#document = document
    this.#width = width
    this.#heights = document.children.map((block) => estimate(block, width))
  }

  get count(): number {
    return this.#heights.length
  }

  follow(document: Node): void {
    if (document === this.#document) return
    const { from, oldTo, newTo } = changedBlocks(this.#document, document)
    this.#document = document
    // A change inside a block barely affects its height.
    if (oldTo === newTo) return
    const changed = document.children.slice(from, newTo).map((block) => estimate(block, this.#width))
    this.#heights = [...this.#heights.slice(0, from), ...changed, ...this.#heights.slice(oldTo)]
  }

  /** `width` is the text's current one, which can differ from the one of the estimates after a resize. */
  measured(block: number, height: number, width: number): void {
    this.#heights[block] = height
    const node = this.#document.child(block)
    // Images and files have no text that would identify them.
    if (node.textContent) measuredHeights.set(keyOf(node, width), height)
    const [oldest] = measuredHeights.keys()
    if (measuredHeights.size > MOST_MEASURED) measuredHeights.delete(oldest!)
  }

  sum(from: number, to: number): number {
    let sum = 0
    for (let block = from; block < to; block += 1) sum += this.#heights[block]!
    return sum
  }

  /** Returns the index of the block at a distance from the top of the text. */
  at(distance: number): number {
    let [block, bottom] = [0, this.#heights[0]!]
    while (bottom < distance && block < this.#heights.length - 1) bottom += this.#heights[(block += 1)]!
    return block
  }
}
