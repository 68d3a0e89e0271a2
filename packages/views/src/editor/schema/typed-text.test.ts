/*
 * Checks that plain text, such as commands, code and addresses, survives being stored as Markdown.
 * Each text is serialized as a single paragraph and the Markdown is parsed again, so both the
 * stored characters and the shown ones are compared. The first list must be stored unchanged, and
 * the second needs escapes. The last test limits how the effort grows with the length of a
 * paragraph.
 */
import { expect, it } from 'vitest'
import { createDocumentCodec } from './create-document-codec.ts'

const { parse, serialize } = createDocumentCodec()

const paragraph = (text: string) => ({
  type: 'doc',
  content: [{ type: 'paragraph', content: [{ type: 'text', text }] }],
})
/**
 * Joins the texts of the first block. Signs that were read as formatting would be missing here,
 * while a recognised address keeps its text.
 */
const shownText = (markdown: string) =>
  parse(markdown)
    .content![0]!.content!.map(({ text }) => text)
    .join('')

// Agents read the stored Markdown, so a command must reach them as it was typed.
it.each([
  'This takes ~5 days (~3 hours of work).',
  'It’s broken (again) in v1.2!',
  'Wait... what?! "Quotes" and \'single quotes\' stay.',
  'Done ✅ — thanks! <3 ;-)',
  '重要 下一步 是什么？',
  'It costs $5 to $10 per seat, or ~$7 on average.',
  '100% of users & 50% of admins; R&D, AT&T; Q&A',
  '3 * 4 * 5 = 60, 50 < 60 > 40, x^2 + y^2 = z^2',
  'Call +1 (555) 010-0199 -- or write.',
  '[WIP] Fix the login [urgent], see [1], #12 and issue #45',
  'Later (ada): rename __dirname and _private, keep snake_case_name',
  '@ada could you look at this?',
  'a | b | c',
  '*nix and *BSD systems',
  'Ada <3 C++, C# and F#',
  'https://git.example/~ada/app and https://git.example/~bo/app',
  'http://localhost:3000/?a=1&b=2#top, www.example.com/~ada',
  'Open (https://example.com/a_b_c/__d__) or https://en.example.org/wiki/Rust_(language).',
  'ada@example.com, bo@example.com',
  '~/.config/app.json and ~/.bashrc',
  './scripts/build.sh, ../shared/file.md and /usr/local/bin',
  'C:\\Users\\Ada\\Documents\\report.docx',
  'src/**/*.test.ts',
  'npm test -- --watch',
  'git log --oneline -- src/app.ts',
  'git diff HEAD^2 HEAD~3',
  'git rebase -i HEAD~3 && git push --force-with-lease',
  'git@git.example:ada/app.git',
  'grep "a b" src/*.ts',
  'ls *.ts *.js | wc -l',
  'chmod +x *.sh',
  'cp ~/a ~/b && cd $HOME/src && ls -la',
  'PATH=~/bin:~/go/bin',
  'export PATH=$PATH:~/bin',
  'docker run -it --rm -v $PWD:/work -w /work node:20 bash',
  'for i in *.txt; do mv "$i" "${i%.txt}.md"; done',
  "kubectl get pods -o jsonpath='{.items[*].metadata.name}'",
  'curl -X POST https://api.example.com/v1/items -d \'{"a": 1}\'',
  "awk '{print $1, $2}' file",
  'ssh -i ~/.ssh/id_ed25519 ada@host.example',
  '$ npm install && echo $?',
  'SELECT * FROM users, roles WHERE a.id = b.id AND c * d > 3',
  'if (a == b && c == d) return',
  'const a = b ? c : d; // why?',
  'let f = (a, b) => a * b * c;',
  '{ "a": [1, 2], "b": "c_d" }',
  '/^[a-z]+$/i and s/foo/bar/g',
])('stores %s as it was typed', (text) => {
  // This fails if an escape is added without need, and the next check if the unescaped text would
  // be read as formatting.
  expect(serialize(paragraph(text))).toBe(text)
  expect(shownText(text)).toBe(text)
})

// Backslashes show the rule well. Markdown lets them escape punctuation only, so the one in "\d"
// stays single while the one in "\." is doubled. Two before "server" become three: the first pair
// reads as one, and the third stands for itself before a letter.
it.each([
  ['Ada <ada@example.com> and <https://x.y/a>', 'Ada \\<ada@example.com> and \\<https://x.y/a>'],
  ['Map<string, number[]>', 'Map\\<string, number[]>'],
  ['snake_case and __init__.py (v1.2)!', 'snake_case and \\_\\_init\\_\\_.py (v1.2)!'],
  ['a ~b~ c', 'a \\~b\\~ c'],
  ['x === y || y !== z', 'x =\\=\\= y || y !=\\= z'],
  ['^\\d+\\.\\d*$', '^\\d+\\\\.\\d*$'],
  ['\\\\server\\share', '\\\\\\server\\share'],
  ['Use `npm ci`, &copy; (c)', 'Use \\`npm ci\\`, \\&copy; (c)'],
  ['~~~ js', '\\~~~ js'],
])('escapes %s only where it would read as Markdown', (text, markdown) => {
  expect(serialize(paragraph(text))).toBe(markdown)
  expect(shownText(markdown)).toBe(text)
})

it('writes a paragraph of 8,000 lines as fast as 8,000 paragraphs', () => {
  const lines = Array.from({ length: 8000 }, (_, line) => ({
    type: 'text',
    text: `12:00:07 INFO worker ${line} is ready`,
  }))
  const paragraphs = { type: 'doc', content: lines.map((line) => ({ type: 'paragraph', content: [line] })) }
  // Puts a break after each line and removes the last one, which leaves 15,999 nodes in one
  // paragraph.
  const joined = lines.flatMap((line) => [line, { type: 'hardBreak' }]).slice(0, -1)
  const oneParagraph = { type: 'doc', content: [{ type: 'paragraph', content: joined }] }
  // Processor time, because other programs can delay this one. The shortest of three runs had the least garbage collection.
  const effort = (document: Parameters<typeof serialize>[0]) =>
    Math.min(
      ...[1, 2, 3].map(() => {
        // Given an earlier reading, cpuUsage returns the difference to it.
        const start = process.cpuUsage()
        serialize(document)
        const { user, system } = process.cpuUsage(start)
        return user + system
      }),
    )
  // Both documents have the same lines and are measured on the same machine, so its speed hardly
  // matters. The factor leaves room for the breaks and for noise, but not for effort that grows
  // with the square of the number of lines.
  expect(effort(oneParagraph)).toBeLessThan(5 * effort(paragraphs))
})
