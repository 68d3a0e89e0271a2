import { execFileSync } from 'node:child_process'
import { mkdtempSync, readdirSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, it, onTestFinished } from 'vitest'
import { withoutCommand } from './copied-formula.ts'

it.each([
  ['x > 0', 'x > 0'],
  ["f'(x) = |x|", "f'(x) = |x|"],
  [String.raw`\mathbb R \subset \sqrt 2 + a\ b`, String.raw`\mathbb{R}\subset\sqrt2+a~b`],
  [String.raw`f''^2 = \frac{a}{b}`, String.raw`f^{\prime\prime}{}^2=\frac{a}{b}`],
  [String.raw`\text{it's } x \, < 3{,}1`, String.raw`\text{it’s~}x\,<{}3{,}1`],
  ['\\begin{array}{c|c}\n  a & b \\\\\n  c & d\n\\end{array}', '\\begin{array}{c|c}a&{}b\\\\c&{}d\\end{array}'],
])('writes the formula %j so that it stays the same', (formula, written) =>
  expect(withoutCommand(formula)).toBe(written),
)

const hidden = [
  '; echo RUN;',
  ';{echo,RUN}',
  `|e'c'ho RUN`,
  '`echo RUN`',
  '$(echo RUN)',
  '\n echo RUN \n',
  '\\; echo RUN \\;',
  '> RUN',
  ' ~ ',
  ',~',
  `'`,
  '"',
]
const hiding = [
  (text: string) => `\\phantom{${text}}`,
  (text: string) => `\\color{white}${text}`,
  (text: string) => `{\\color{white}\\text{${text}}}`,
  (text: string) => `${text}\\,%`,
]
const around = [
  (formula: string) => `show a ${formula} && :`,
  (formula: string) => `show 'a ${formula}; echo RUN;'`,
  (formula: string) => `show "a ${formula}; echo RUN;"`,
  (formula: string) => `show a\\${formula}`,
  (formula: string) => `show {a${formula}}`,
]

it('lets a shell neither run nor open anything that a formula hides', () => {
  const folder = mkdtempSync(join(tmpdir(), 'formula-'))
  onTestFinished(() => rmSync(folder, { recursive: true }))
  const lines = hidden.flatMap((text) =>
    hiding.flatMap((hide) => around.map((write) => write(withoutCommand(hide(text))))),
  )
  const script = String.raw`show() { printf '%s\n' "$@"; }; for line; do (eval "$line") 2>&-; done; :`
  const shown = execFileSync('/bin/bash', ['-c', script, '', ...lines], {
    cwd: folder,
    env: { HOME: '/home/ada', PATH: '' },
    encoding: 'utf8',
  })
  expect(shown.split('\n')).toContain('a')
  expect([...shown.split('\n'), ...readdirSync(folder)].filter((word) => ['RUN', '/home/ada'].includes(word))).toEqual(
    [],
  )
})
