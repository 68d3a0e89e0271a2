export const AVATAR_SIZE_PX = { xs: 16, sm: 20, md: 24, lg: 32, xl: 40, '2xl': 56 } as const
export type AvatarSize = keyof typeof AVATAR_SIZE_PX

const marker = 'emoji:'

/** The emoji in an avatar value, or null if it is an image URL. */
export function parseAvatarEmoji(value: string | null | undefined): string | null {
  return (value?.startsWith(marker) && value.slice(marker.length).trim()) || null
}

export const formatAvatarEmoji = (emoji: string): string => marker + emoji.trim()

/** Suggested emojis, eight in each row. */
export const AVATAR_EMOJI_SUGGESTIONS = [
  '🐙 🦊 🦉 🐝 🐼 🐸 🐯 🦁',
  '🐨 🐵 🐧 🐳 🦋 🌞 🌙 ⭐',
  '🔥 ⚡ 🍀 🌈 🚀 🤖 👾 🧠',
].flatMap((row) => row.split(' '))
