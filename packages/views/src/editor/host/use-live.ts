import { useInsertionEffect, useState } from 'react'
import type { LiveRef } from '../extensions/options.ts'

class Live<Value> implements LiveRef<Value> {
  current: Value

  constructor(current: Value) {
    this.current = current
  }

  set(next: Value): void {
    this.current = next
  }
}

/** The latest value, for code that lives longer than one drawing. */
export function useLive<Value>(value: Value): LiveRef<Value> {
  const [live] = useState(() => new Live(value))
  useInsertionEffect(() => live.set(value))
  return live
}
