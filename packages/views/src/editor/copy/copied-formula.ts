/** Matches a short formula without commands or invisible signs. Readers see all of it. */
const plainFormula = /^[ !#$&-[\]-_a-}]{0,60}$/

const comment = /(?<!\\)%.*/g

/** Matches `\text{…}` and `\mbox{…}`. Spaces are visible in their text, but ignored everywhere else in a formula. */
const formulaText = /(\\(?:text|mbox)[a-z]*\s*\{(?:[^{}]|\{[^{}]*\})*\})/

/**
 * After these signs, a terminal runs the next word, opens a file, or adds another value. Excludes the lines between the columns of an
 * array. `\rm`, a font, is also the command that deletes files.
 */
const activeSigns =
  /^\\rm(?![a-z])|^(?=[{~])|(?<!\\begin\{array\}\{[lcr|:]{0,40})[;&|<>$]|(?<!\\),(?=[/.*]|~(?:\W|$))|!(?=[\w!])|\((?=[a-z]{2})/gi

const withoutBlanksAndPrimes = (formula: string): string =>
  formula
    .replace(/(?<!\\)\\\s/g, '~')
    .replace(/(\\[a-z]+)\s+([a-z])/gi, '$1{$2}')
    .replace(/\s+/g, '')
    .replace(/(?<=')\^/g, '{}^')
    .replace(/'+/g, (primes) => `^{${'\\prime'.repeat(primes.length)}}`)

/**
 * A formula can hide a command from readers who copy it to a terminal with the text around it. This writes the same formula as a single
 * word without quotes. An empty group after each active sign changes nothing in the formula, but the terminal finds no command or file.
 */
export function withoutCommand(formula: string): string {
  if (plainFormula.test(formula)) return formula
  return formula
    .replace(comment, '')
    .split(formulaText)
    .map((part, index) => (index % 2 === 1 ? part.replace(/\s+/g, '~') : withoutBlanksAndPrimes(part)))
    .join('')
    .replace(/'/g, '’')
    .replace(/"/g, '”')
    .replace(/`/g, '‘')
    .replace(activeSigns, '$&{}')
}
