import type { Asked, Told } from '../src/messages.ts'

type Tell = (message: Omit<Told, 'document' | 'number'>) => void
type Ask = (kind: Asked['kind'], channel: string, values: unknown[]) => unknown

/** What the shell sees before, or in place of, the page: keys, navigation, right-clicks and the closing of the window. */
export function installGuards(_tell: Tell, _ask: Ask) {
  return { letClose() {} }
}
