import { hashSource } from './hash-source.ts'

/**
 * Remembers the size of blocks by their source while the window is open, so that the text below doesn't jump when a
 * block is rendered again. The caller must validate what it reads.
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
    // Storage is full or unavailable. The text may then jump.
  }
}

export const isPositive = (value: unknown): value is number => typeof value === 'number' && value > 0
