const hidden = '[hidden]'

/** Names that end in one of these hold a secret: `DB_PASSWORD`, `apiKey`, `--token`. Those of counts and files (`max_tokens`) do not. */
const secretName = String.raw`(?<![\w-])[\w-]{0,60}(?:password|passwd|passphrase|secret|api[_-]?key|access[_-]?key|private[_-]?key|token|credentials?)`

/** Prefixes by which services mark their keys, this product's own included. */
const distinctPrefix =
  /(?<![a-z\d])(gh[opusr]_|github_pat_|glpat-|xox[a-z]-|AKIA|ASIA|AIza|[rs]k_(?:live|test)_|whsec_|qvp_)(?:[\w.=-]{12,}|[\w.=-]+…?$)/gi
/** Ordinary words can begin like these, so a key must also hold a digit. */
const commonPrefix = /(?<![a-z\d])(sk-|npm_|hf_|pypi-|SG\.|ya29\.|eyJ)(?:(?=[\w.-]*\d)[\w.=-]{16,}|[\w.=-]+…?$)/g

const keyBody = String.raw`\\[nr]|[\w+/=\s:,.-]`

/**
 * What is replaced, in this order. Long texts are cut before they are masked, so a secret at the very end counts even when most of it, or
 * the sign that closes it, is missing.
 */
const secrets: [pattern: RegExp, replacement: string][] = [
  // A line from the middle of a private key, as a diff can show it.
  [/^([ \t]*)(?=.*\d)(?=.*[a-z])(?=.*[A-Z])[A-Za-z\d+/]{60,76}={0,2}$/gm, `$1${hidden}`],
  [distinctPrefix, `$1${hidden}`],
  [commonPrefix, `$1${hidden}`],
  // Passwords in addresses. "localhost:3000" at the end of a text is a port.
  [/\b([a-z][a-z\d+.-]{0,20}:\/\/[^\s:@/?#"'`]*:)[^\s/?#"'`]+(?=@)/gi, `$1${hidden}`],
  [/(:\/\/[^\s:@/?#"'`]+:)(?!\d{1,5}$)[^\s@/?#"'`]+$/g, `$1${hidden}`],
  [/(authorization["'\\]*\s*[:=]\s*["'\\]*(?:basic|bearer|token)\s+)[\w.~+/=-]+/gi, `$1${hidden}`],
  [/\b(bearer\s+)(?=[\w.~+/=-]*[\d…])[\w.~+/=-]{8,}/gi, `$1${hidden}`],
  [/\b((?:x-[\w-]{1,40}|api|private)-(?:key|token|secret):\s*)[^\s"'\\]+/gi, `$1${hidden}`],
  // PASSWORD=…, also in an address or a command.
  [new RegExp(String.raw`(${secretName}=)(?![=>~$<{("'\x60\\])[^\s"'\x60,;&|)]+`, 'gi'), `$1${hidden}`],
  // "password": "…", token = '…', and the same inside a quoted text.
  [
    new RegExp(
      String.raw`(${secretName}(?:\\?["'])?\s*[:=]\s*)(?:(\\")(?:(?!\\").)+|(")(?:\\.|[^"\\\n])+|(')(?:\\.|[^'\\\n])+)`,
      'gi',
    ),
    `$1$2$3$4${hidden}`,
  ],
]

const privateKey = new RegExp(
  String.raw`(-----BEGIN [A-Z ]*PRIVATE KEY(?: BLOCK)?-----)((?:${keyBody})*?)(-----END |$|(?!${keyBody}))`,
  'g',
)

/**
 * Masks secrets in a run's texts before they are shown or copied. Line breaks stay, so the rows of a diff can be masked as one text
 * and split again.
 */
export function redactSecrets(text: string): string {
  const withoutKeys = text.replaceAll(
    privateKey,
    (_key, begin: string, body: string, end: string) =>
      begin + body.replaceAll(/[^\r\n]+/g, (line) => (line.trim() ? hidden : line)) + end,
  )
  return secrets.reduce((masked, [pattern, replacement]) => masked.replaceAll(pattern, replacement), withoutKeys)
}
