import { hashSource } from './hash-source.ts'

/**
 * Returns the size that a block with this source had when it was last rendered in this window. With it, the text below
 * doesn't jump when the block is rendered again. The caller must validate the result.
 */
export function readCachedSize(prefix: string, source: string): unknown {
  try {
    return JSON.parse(sessionStorage.getItem(prefix + hashSource(source)) ?? 'null')
  } catch {
    return undefined
  }
}

export function writeCachedSize(prefix: string, source: string, size: unknown): void {
  try {
    sessionStorage.setItem(prefix + hashSource(source), JSON.stringify(size))
  } catch {
    // Storage is full or unavailable. The text below the block may then jump when the block is rendered again.
  }
}

export const isPositive = (value: unknown): value is number => typeof value === 'number' && value > 0
