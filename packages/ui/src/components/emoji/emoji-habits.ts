import type { SkinTone } from 'frimousse'

const STORAGE_KEY = 'quorvel_emoji_habits'
/** The maximum number of frequent emojis. They fill two rows of the picker. */
const MOST = 18

interface Habits {
  /** How often each emoji was selected. */
  counts: Record<string, number>
  skinTone: SkinTone
}

/** Reads which emojis the person uses most on this device, and their preferred skin tone. */
export function readEmojiHabits(): Habits & { frequent: string[] } {
  const { counts, skinTone } = read()
  const frequent = Object.entries(counts).toSorted(([, one], [, other]) => other - one)
  return { counts, skinTone, frequent: frequent.slice(0, MOST).map(([emoji]) => emoji) }
}

export function countEmoji(emoji: string): void {
  const { counts, skinTone } = read()
  write({ skinTone, counts: { ...counts, [emoji]: (counts[emoji] ?? 0) + 1 } })
}

export const keepSkinTone = (skinTone: SkinTone): void => write({ ...read(), skinTone })

function read(): Habits {
  try {
    const { counts = {}, skinTone = 'none' } = JSON.parse(localStorage.getItem(STORAGE_KEY) ?? '{}') as Partial<Habits>
    return { counts, skinTone }
  } catch {
    return { counts: {}, skinTone: 'none' }
  }
}

function write(habits: Habits): void {
  try {
    localStorage.setItem(STORAGE_KEY, JSON.stringify(habits))
  } catch {
    // If the storage is full, the selection isn't remembered.
  }
}
