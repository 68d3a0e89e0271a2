import { expect, it } from 'vitest'
import { showInvisible } from './invisible-characters.ts'

it.each([
  ['a direction mark', 'pay \u202E21-43', String.raw`pay \u202e21-43`],
  ['letters made of tags', 'a\u{E0073}\u{E0065}', String.raw`a\udb40\udc73\udb40\udc65`],
  ['letters hidden behind an emoji', '👍\uFE0F\uFE01\u{E0102}', String.raw`👍️\ufe01\udb40\udd02`],
  ['letters hidden behind digits and emojis', '1\u{E0143}👍\u{E0155}', String.raw`1\udb40\udd43👍\udb40\udd55`],
  ['a space without a width', 'a\u200B b', String.raw`a\u200b b`],
  ['many spaces that fill lines', 'a\u2003\u2003 \u2003\u2003b', 'a\u2003\u2003 \\u2003\\u2003b'],
])('shows %s', (_, text, shown) => expect(showInvisible(text)).toBe(shown))

it.each([
  ['emojis', '👩‍👩‍👧 ❤️ 1️⃣ 🏴󠁧󠁢󠁥󠁮󠁧󠁿 ☎︎ 👍🏽 🇫🇷'],
  ['Persian and Hindi', 'می‌خواهم क्‍ष'],
  ['a variant of a Japanese letter', '葛󠄀城'],
  ['lines and columns', 'a\r\n\tb\u00A0c'],
])('leaves %s as they are', (_, text) => expect(showInvisible(text)).toBe(text))
