import { CharCounter } from '../../agents/components/char-counter.tsx'
import type { useAutoSavedText } from './use-auto-saved-text.ts'

/** Shows the length of a text once it comes close to its limit, because a longer text isn't saved. */
export const TextLength = ({
  text: { length, maxLength },
}: {
  text: Pick<ReturnType<typeof useAutoSavedText>, 'length' | 'maxLength'>
}) => length >= maxLength * 0.9 && <CharCounter length={length} max={maxLength} />
