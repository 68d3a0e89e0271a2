const signs: Record<string, string> = {
  Space: 'Space',
  Minus: 'Minus',
  Equal: 'Equals',
  BracketLeft: '[',
  BracketRight: ']',
  Backslash: '\\',
  Semicolon: ';',
  Quote: "'",
  Backquote: '`',
  Comma: ',',
  Period: '.',
  Slash: '/',
}

/** The key at this position on a US keyboard. */
export const keyFromCode = (code: string): string | null => /^(?:Key|Digit)(.)$/.exec(code)?.[1] ?? signs[code] ?? null

/**
 * The `key` of a key event. A letter of another alphabet is replaced by the one at the same position on a US keyboard,
 * so that all shortcuts work with a Russian or Korean keyboard, for example.
 */
export const latinKey = ({ key, code }: { key: string; code: string }): string =>
  (/^\p{L}$/u.test(key) && !/\p{Script=Latin}/u.test(key) && keyFromCode(code)) || key
