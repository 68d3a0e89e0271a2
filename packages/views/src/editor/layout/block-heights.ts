import type { Node } from '@tiptap/pm/model'
import { changedBlocks } from '../positions/changed-blocks.ts'

/** Estimates a block's height from the length of its text. */
const estimate = ({ nodeSize }: Node, width: number) => 32 + 22 * Math.floor((nodeSize * 7) / width)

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

  measured(block: number, height: number): void {
    this.#heights[block] = height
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
