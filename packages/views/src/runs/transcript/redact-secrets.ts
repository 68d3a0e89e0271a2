const hidden = '[hidden]'

/** Matches names of secrets like `DB_PASSWORD`, `apiKey` and `--token`, but not `max_tokens`. */
const secretName = String.raw`(?<![\w-])[\w-]{0,60}(?:password|passwd|passphrase|secret|api[_-]?key|access[_-]?key|private[_-]?key|token|credentials?)`

/** Keys with a unique prefix, including this product's own. */
const distinctPrefix =
  /(?<![a-z\d])(gh[opusr]_|github_pat_|glpat-|xox[a-z]-|AKIA|ASIA|AIza|[rs]k_(?:live|test)_|whsec_|qvp_)(?:[\w.=-]{12,}|[\w.=-]+…?$)/gi
/** Keys whose prefix also occurs in normal words. They must contain a digit. */
const commonPrefix = /(?<![a-z\d])(sk-|npm_|hf_|pypi-|SG\.|ya29\.|eyJ)(?:(?=[\w.-]*\d)[\w.=-]{16,}|[\w.=-]+…?$)/g

const keyBody = String.raw`\\[nr]|[\w+/=\s:,.-]`

/**
 * Replacements in this order. Long texts are shortened before they are masked, so the patterns also match an incomplete secret at the end of
 * the text.
 */
const secrets: [pattern: RegExp, replacement: string][] = [
  // A line from the middle of a private key, for example in a diff.
  [/^([ \t]*)(?![ \t])(?=.*\d)(?=.*[a-z])(?=.*[A-Z])[A-Za-z\d+/]{60,76}={0,2}$/gm, `$1${hidden}`],
  [distinctPrefix, `$1${hidden}`],
  [commonPrefix, `$1${hidden}`],
  // Passwords in URLs. The 3000 of "localhost:3000" at the end of a text is a port.
  [/\b([a-z][a-z\d+.-]{0,20}:\/\/[^\s:@/?#"'`]*:)[^\s/?#"'`]+(?=@)/gi, `$1${hidden}`],
  [/(:\/\/[^\s:@/?#"'`]+:)(?!\d{1,5}$)[^\s@/?#"'`]+$/g, `$1${hidden}`],
  [/(authorization["'\\]*\s*[:=]\s*["'\\]*(?:basic|bearer|token)\s+)[\w.~+/=-]+/gi, `$1${hidden}`],
  [/\b(bearer\s+)(?=[\w.~+/=-]*[\d…])[\w.~+/=-]{8,}/gi, `$1${hidden}`],
  [/\b((?:x-[\w-]{1,40}|api|private)-(?:key|token|secret):\s*)[^\s"'\\]+/gi, `$1${hidden}`],
  // Values after a name and "=", such as PASSWORD=…, also in a URL or command.
  [new RegExp(String.raw`(${secretName}=)(?![=>~$<{("'\x60\\])[^\s"'\x60,;&|)]+`, 'gi'), `$1${hidden}`],
  // Quoted values after a name, such as "password": "…" or token = '…', also inside an escaped string.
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

/** Masks secrets before a text is shown or copied. Keeps line breaks, so that the lines of a diff can be masked as one text and split again. */
export function redactSecrets(text: string): string {
  const withoutKeys = text.replaceAll(
    privateKey,
    (_key, begin: string, body: string, end: string) =>
      begin + body.replaceAll(/[^\r\n]+/g, (line) => (line.trim() ? hidden : line)) + end,
  )
  return secrets.reduce((masked, [pattern, replacement]) => masked.replaceAll(pattern, replacement), withoutKeys)
}
