import { describe, expect, it } from 'vitest'
import { mountEditor } from '../../testing/mount-editor.ts'
import { selectText, typeText } from '../../testing/type-into.ts'
import { classifyPaste, escapeRawHtmlTagsOutsideCode } from './classify-paste.ts'

type Mounted = ReturnType<typeof mountEditor>

function paste({ editor }: Mounted, text: string, html = ''): void {
  const clipboardData = new DataTransfer()
  clipboardData.setData('text/plain', text)
  if (html) clipboardData.setData('text/html', html)
  editor.view.dom.dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }))
}

function copy({ editor }: Mounted): { text: string; html: string } {
  const clipboardData = new DataTransfer()
  editor.view.focus()
  editor.view.dom.dispatchEvent(new ClipboardEvent('copy', { clipboardData, bubbles: true, cancelable: true }))
  return { text: clipboardData.getData('text/plain'), html: clipboardData.getData('text/html') }
}

const codeEditor = (inner: string) => `<div style="font-family: Menlo; white-space: pre;"><div>${inner}</div></div>`

it.each([
  ['nothing but HTML', '', '<p>a</p>', 'native'],
  ['text alone', '**a**', '', 'markdown'],
  ['text from another editor of ours', '# a', '<p data-pm-slice="1 1 []">a</p>', 'native'],
  ['a heading', 'a', '<h2>a</h2>', 'native'],
  ['bold words', 'a', '<span style="font-weight: 700">a</span>', 'native'],
  ['code within a line', 'a', '<p><code>a</code></p>', 'native'],
  [
    'plain words in HTML',
    '**a**',
    '<b style="font-weight:normal"><span style="color: red">**a**</span></b>',
    'markdown',
  ],
  ['a comment from a code editor', '# a', codeEditor('<span style="font-weight: bold"># a</span>'), 'literal'],
  ['a tag that HTML shows', '# <div>', '<h1>&lt;div&gt;</h1>', 'native'],
  ['a tag that HTML took for markup', '# <div>a', '<h1><div>a</div></h1>', 'markdown'],
  ['a log', 'Error: no\n    at a (b.ts:1)', '', 'literal'],
  ['code with a comment', 'def a():\n    # b\n    return __c__', '', 'literal'],
  ['code with a comment at its start', '# a\ndef b(c):\n    return c', '', 'literal'],
  ['a shell script with a comment', '# a\nfor b in c; do\n  d $b\ndone', '', 'literal'],
  ['code with a documentation comment', '/**\n * a\n */\nfunction b() {\n  return c\n}', '', 'literal'],
  ['YAML with a comment', '# a\r\nb:\r\n  c: d', '', 'literal'],
  ['a diff', '@@ -1 +1 @@\n- a\n+ b', '', 'literal'],
  ['Markdown with code', '# a\n\n```\nb {\n  c\n}\n```', '', 'markdown'],
  ['Markdown with an indented list', 'a:\n  - b\n  - c', '', 'markdown'],
  ['Markdown with an indented list of examples', '# a\n\nfor example:\n  - b\n  - c', '', 'markdown'],
  ['Markdown with an indented address', '# a\n\nb:\n  https://c.example', '', 'markdown'],
  ['a list of changed files', ' M a.ts\n?? b.ts', '', 'literal'],
  ['columns', 'a\tb\nc\td', '', 'literal'],
  ['a nested list', '- a\n  - b', '', 'markdown'],
  ['a very long text', 'a '.repeat(400_000), '', 'literal'],
])('takes %s as it is meant', (_, text, html, expected) => {
  expect(classifyPaste({ text, html, hasFiles: false, isInsideCodeBlock: false })).toBe(expected)
})

it.each([
  ['<div> and </div>', '\\<div> and \\</div>'],
  ['`<div>` <br />', '`<div>` \\<br />'],
  ['| a<br />b <i> |', '| a<br />b \\<i> |'],
  ['````\n```\n<a>\n```` js\n<b>\n````\n<i>', '````\n```\n<a>\n```` js\n<b>\n````\n\\<i>'],
  ['`open <b>', '`open \\<b>'],
  ['1 < 2 > 0, <https://x.y>, \\<b>, [a](<b c>)', '1 < 2 > 0, <https://x.y>, \\<b>, [a](<b c>)'],
])('keeps the tags of %s as text', (text, escaped) => {
  expect(escapeRawHtmlTagsOutsideCode(text)).toBe(escaped)
})

const commands = `find . -name "*.log" -o -name "*.tmp" -delete
find . -name \\*.log -exec rm {} \\;
PATH=~/bin:~/go/bin cp ~ada/a ~ada/b
grep --include="*.ts" --include="*.tsx" "a\\|b" "C:\\\\data"
SELECT a.*, COUNT(*) FROM a WHERE a.b*a.c > 2*a.d
a==b && c==d || 2**3 > 5*3*2
char *a, *b; f(*a, **b) { **c, **d }
src/**/*.ts **/*.js _build __tests__ _private
callbacks[type](event) &lt;b&gt; &nbsp; <b>
Ada <ada@example.com>
* * * * * backup.sh
echo \`date\` "\`cat <b>\`"
ada@server:~$ tar czf a-\`date +%F\`.tgz \`pwd\`
export A=\`pwd\`/bin
SELECT \`a\` FROM \`b_*\`
const a = \`b \${c}\``.split('\n')
it.each([...commands, '*.tmp\n/dist/*\n*.log', '*Required\nName*'])('leaves %j as it is', (text) => {
  const mounted = mountEditor('')
  paste(mounted, text)
  expect(mounted.editor.getText()).toBe(text)
})

it.each([
  '**a** and *b*, ~~c~~ ==d== __e f__ _g_',
  '***a*** **b *c* d** *e **f** g*',
  '**重要。**下一步',
  '(*a*) "*b*" “*c*”',
  '**✅ a:** **-5%** **"b"** **`c*d`**',
  'Run `npm ci`, or `a`/`b`\n\n- `c`: d\n- fix `e`\n\n```sh\necho `date`\n```\n\ng',
  '[**a**](https://x.y/a_b_c) ![a_b](https://x.y/a_b) [@A](mention://member/u_1)',
  '- **a**: b\n- *c*\n\n| **a** |\n| --- |\n| *b* |\n\nd',
])('formats %j', (text) => {
  const [pasted, stored] = [mountEditor(''), mountEditor(text)]
  paste(pasted, text)
  expect(pasted.editor.getJSON()).toEqual(stored.editor.getJSON())
})

it('formats nothing if somebody pastes as plain text', () => {
  const mounted = mountEditor('')
  const press = { key: 'V', keyCode: 86, ctrlKey: true, shiftKey: true }
  mounted.editor.view.dom.dispatchEvent(new KeyboardEvent('keydown', press))
  paste(mounted, '**a**')
  expect(mounted.editor.getText()).toBe('**a**')
})

describe('puts into the text', () => {
  it.each([
    ['words', 'a b', 'x', 'ax b'],
    ['words with spaces around them', 'ab', ' x ', 'a x b'],
    ['a whole line without its line break', 'ab', 'x\r\n', 'axb'],
    ['a line with formatting', 'a b', '**x**', 'a**x** b'],
    ['names in underscores', 'a b', '__x__.py `__y__` **z**', 'a__x__.py `__y__` **z** b'],
    ['the stars of a query', 'a b', ' SELECT *, COUNT(*)', 'a SELECT \\*, COUNT(\\*) b'],
    ['a multiplication', 'a', ' 5*3*2', 'a 5\\*3\\*2'],
    ['the path of a shared folder', 'a', ' \\\\nas\\a\\.env', 'a \\\\\\nas\\a\\\\.env'],
    ['the signature of a mail', 'a', '\n\nAda\n-- \nSales', 'aAda\n\\--\nSales'],
    ['a signature below a long line', 'a', '\n\nBest\nAda\n----\nSales', 'aBest\nAda\n\\----\nSales'],
    ['the answer to a quote', 'a', 'b\n\n> x?\ny\n> z?\n', 'ab\n\n> x?\n\ny\n\n> z?'],
    ['words, bold among bold ones', '**a b**', 'x', '**ax b**'],
    ['blocks, the first one onto the line', 'a', 'x\n\n## y\n\n- z', 'ax\n\n## y\n\n- z'],
    ['code, whole', 'a b', '```js\nx\n```', 'a\n\n```js\nx\n```\n\nb'],
    ['a mention', 'a', ' [@Ada](mention://member/u1)', 'a[@Ada](mention://member/u1)'],
    ['an unused definition', 'a', '[x]: https://x.y', 'a[x]: https://x.y'],
    ['lines of a log', 'a', '\nno\n    at b', 'a\nno\n&#32;   at b'],
  ])('%s', (_, before, text, after) => {
    const mounted = mountEditor(before)
    selectText(mounted.editor, 'a')
    paste(mounted, text)
    expect(mounted.markdown()).toBe(after)
  })

  it.each([
    ['paragraphs above a heading', 'x\n\ny', '## a', 'x\n\ny\n\n## a'],
    ['a list above a paragraph', '- x\n- y', 'a', '- x\n- y\n\na'],
    ['items above an item', '- x\n- y', '- a\n- b', '- x\n- y\n- a\n- b'],
    ['code above a heading', '```\nx\n```', '## a', '```\nx\n```\n\n## a'],
    ['a word into a heading', 'x', '## a', '## xa'],
  ])('%s, if the caret is at its start', (_, text, before, after) => {
    const mounted = mountEditor(before)
    mounted.editor.commands.setTextSelection(1)
    paste(mounted, text)
    expect(mounted.markdown()).toBe(after)
  })

  it.each([
    '# x',
    '- x\n- y',
    '1. x\n2. y',
    '- [ ] x\n- [x] y',
    '> x',
    '```ts\nx\n```',
    '| a |\n| --- |\n| b |',
    '$$\nx\n$$',
  ])('%j on an empty line', (text) => {
    const mounted = mountEditor('')
    paste(mounted, text)
    expect(mounted.markdown()).toBe(text)
  })

  it.each([
    ['a list', '- x\n- y', '', '| cx<br />y | d |'],
    ['a list from a page', 'x y', '<ul><li>x</li><li><b>y</b></li></ul>', '| cx<br />**y** | d |'],
    ['blocks of all kinds', '# x\n\n```\ny\nz\n```\n\n$$\nw\n$$', '', '| cx<br />y<br>z<br />$w$ | d |'],
    ['a table', '| x | y |\n| - | - |\n| z | w |', '', '| x | y |\n| z | w |'],
  ])('%s within a table, which stays whole', (_, text, html, rows) => {
    const head = '| a | b |\n| --- | --- |\n'
    const mounted = mountEditor(`${head}| c | d |`)
    selectText(mounted.editor, 'c')
    paste(mounted, text, html)
    expect(mounted.markdown()).toBe(head + rows)
  })

  it('a table from a page in one piece, whatever its cells hold', () => {
    const mounted = mountEditor('')
    paste(mounted, 'x', '<table><tr><td><ul><li>x</li><li>y</li></ul></td><td><pre>z\nw</pre></td></tr></table>')
    expect(mounted.markdown()).toBe('| x<br />y | z<br>w |\n| --- | --- |')
  })

  it.each([
    ['a table', '| x | y |\n| --- | --- |\n| z | w |', ''],
    ['a table from a page', '| x | y |\n| --- | --- |', '<table><tr><td>x</td><td>y</td></tr></table>'],
    ['code', '```\nx\n```', ''],
  ])('%s so that writing goes on below it', (_, text, html) => {
    const mounted = mountEditor('a\n\nb')
    selectText(mounted.editor, 'a')
    paste(mounted, text, html)
    typeText(mounted.editor, 'c')
    expect(mounted.markdown()).toBe(`a\n\n${text}\n\nc\n\nb`)
  })

  it('a file so that writing goes on behind it', () => {
    const mounted = mountEditor('')
    paste(mounted, 'a\n\n!file[b](/uploads/b)')
    typeText(mounted.editor, 'c')
    expect(mounted.markdown()).toBe('a\n\n!file[b](/uploads/b)\n\nc')
  })

  it('text as a paste, in which others look for what they know', () => {
    const mounted = mountEditor('')
    const pastes: unknown[] = []
    mounted.editor.on('update', ({ transaction }) => pastes.push(transaction.getMeta('paste')))
    paste(mounted, 'see https://x.y/a')
    expect(mounted.element.querySelector('a')).toBeNull()
    expect(pastes).toEqual([true])
  })

  it('formatted text without reading Markdown or sites into it', () => {
    const mounted = mountEditor('')
    paste(mounted, 'a __init__ plan.md', '<p><b>a</b> __init__ plan.md, b == 1 && c == 2</p>')
    expect(mounted.markdown()).toBe('**a** \\_\\_init\\_\\_ plan.md, b == 1 && c == 2')
  })

  it('everything as it is within code', () => {
    const mounted = mountEditor('```\na\n```')
    selectText(mounted.editor, 'a')
    paste(mounted, ' **x**\n# y', '<h1>y</h1>')
    expect(mounted.markdown()).toBe('```\na **x**\n# y\n```')
  })

  it('an address over selected words as their link, and what is typed next after them', () => {
    const mounted = mountEditor('see this page')
    selectText(mounted.editor, 'this', 'this')
    paste(mounted, 'https://team.example/a')
    typeText(mounted.editor, ' new')
    expect(mounted.markdown()).toBe('see [this](https://team.example/a) new page')
  })

  it.each([
    ['<ol><li>a</li></ol><ol start="2"><li>b</li></ol><ol start="3"><li>c</li></ol>', '1. a\n2. b\n3. c'],
    ['<ol><li>a</li></ol><ol start="5"><li>b</li></ol>', '1. a\n\n5) b'],
  ])('%s in one piece where it was one list', (html, text) => {
    const mounted = mountEditor('')
    paste(mounted, 'a b c', html)
    expect(mounted.markdown()).toBe(text)
  })
})

it('puts the caret after pasted cells, so that typing goes on there', () => {
  const mounted = mountEditor('| a | b |\n| --- | --- |\n| c | d |')
  selectText(mounted.editor, 'c')
  paste(mounted, '1\t2\n3\t4', '<table><tr><td>1</td><td>2</td></tr><tr><td>3</td><td>4</td></tr></table>')
  typeText(mounted.editor, '5')
  expect(mounted.markdown()).toBe('| a | b |\n| --- | --- |\n| 1 | 2 |\n| 3 | 45 |')
})

it.each([
  ['the content of a single cell', '<table><tr><td>7.5</td></tr></table>', '7.5'],
  [
    'no empty lines between paragraphs',
    '<div>a</div><br><div>b<br>c</div><p>d</p><br /><br /><ul><li>e</li></ul>',
    'a\n\nb\nc\n\nd\n\n- e',
  ],
])('takes %s from another application', (_, html, text) => {
  const mounted = mountEditor('')
  paste(mounted, 'a', html)
  expect(mounted.markdown()).toBe(text)
})

it('leaves out the bold and italic type that a page gives to its headings and quotes', () => {
  const mounted = mountEditor('')
  const styles = 'style="color: red; font-style: italic; font-weight: 600"'
  paste(mounted, 'a', `<h1 ${styles}>a <b>b</b></h1><blockquote ${styles}><p>c <i>d</i></p></blockquote>`)
  expect(mounted.markdown()).toBe('# a **b**\n\n> c *d*')
})

it('keeps the ticks of tasks that are copied from another application', () => {
  const mounted = mountEditor('')
  const task = (text: string, checked = '') => `<li><input type="checkbox" disabled ${checked}> ${text}</li>`
  const part = `<ul>${task('c', 'checked=""')}</ul>`
  paste(mounted, 'a b c', `<ul>${task('a', 'checked=""')}${task(`b <div>more</div>${part}`)}</ul>`)
  expect(mounted.markdown()).toBe('- [x] a\n- [ ] b\n\n   more\n\n   - [x] c')
})

it('makes lists of the paragraphs with bullets and numbers that word processors copy', () => {
  const mounted = mountEditor('')
  const item = (level: number, marker: string, text: string) =>
    `<p style='text-indent:-.25in;mso-list:l0 level${level}\nlfo1'><![if !supportLists]><span><span style='mso-list:Ignore'>` +
    `${marker}<span>&nbsp;&nbsp;\n</span></span></span><![endif]>${text}<o:p></o:p></p>\n`
  const bullets = item(1, '·', 'a') + item(2, 'o', 'b') + item(2, 'o', 'c') + item(1, '·', 'd')
  const numbers = item(1, '3.', 'e') + item(2, 'a)', 'f') + item(3, '§', 'g') + item(1, '4.', 'h')
  paste(mounted, 'a b c d e f g h i', `<body>${bullets}${numbers}<p>i</p>${item(2, '-', 'j')}</body>`)
  expect(mounted.markdown()).toBe('- a\n   - b\n   - c\n- d\n\n3. e\n\n   a) f\n\n   - g\n4. h\n\ni\n\n- j')
  const clauses =
    item(1, '2.', 'k') + item(2, '2.1', 'l') + item(3, '(c)', 'm') + item(2, '2.2', 'n') + item(1, '3.', 'o')
  mounted.editor.commands.clearContent()
  paste(mounted, 'k l m n o', `<body>${item(2, '1.2', 'j')}${clauses}</body>`)
  expect(mounted.markdown()).toBe('1.2 j\n\n2. k\n\n   2.1 l\n\n   (c) m\n\n   2.2 n\n3. o')
})

it('keeps the letters of lists, because a list would have numbers instead', () => {
  const mounted = mountEditor('')
  const clauses = '<ol type="a"><li>a</li><li><p>b</p><ul><li>c</li></ul></li></ol>'
  const alpha = 'style="list-style-type: upper-alpha"'
  const nested = `<ol><li>d<ol type="i" start="3"><li>e</li><li><b>f</b></li></ol></li><ol><li ${alpha}>g</li></ol></ol>`
  paste(mounted, 'a b c', `${clauses}${nested}<ol ${alpha} start="26"><li>h</li><li>i</li></ol>`)
  expect(mounted.markdown()).toBe(
    'a. a\n\nb. b\n\n- c\n\n1. d\n\n   iii. e\n\n   iv. **f**\n\n   A. g\n\nZ. h\n\nAA. i',
  )
})

it('keeps raised and lowered digits apart from the number before them', () => {
  const mounted = mountEditor('')
  const raised = '10<sup>-6</sup> m<span style="vertical-align:super">2</span> H<sub>2</sub>O'
  paste(mounted, '10-6 m2 H2O 1st', `<p>${raised} 1<sup>st</sup></p>`)
  expect(mounted.markdown()).toBe('10⁻⁶ m² H₂O 1st')
})

it('keeps formulas that were copied from a sent comment', () => {
  const mounted = mountEditor('')
  const formula = (kind: string) => `<span data-type="${kind}-math" data-expression="x_1*y"><i>x</i>1y</span>`
  paste(mounted, 'a', `<p><code>a*b</code>. So ${formula('inline')} it is.</p>${formula('block')}`)
  expect(mounted.markdown()).toBe('`a*b`. So $x_1*y$ it is.\n\n$$\nx_1*y\n$$')
})

describe('copies', () => {
  const text = '# One two\n\n- three **four**\n- five `*.ts`\n- A\\<b>\n\n```ts\nsix\nseven\n```'
  it.each([
    ['words of a heading', 'two', 'two', 'two'],
    ['words of an item', 'three', 'four', 'three four'],
    ['items without formatting', 'five', '<b>', '- five *.ts\n- A<b>'],
    ['lines of code', 'six', 'seven', 'six\nseven'],
    ['across blocks', 'two', 'five', '# two\n\n- three **four**\n- five'],
  ])('%s', (_, first, last, copied) => {
    const mounted = mountEditor(text)
    selectText(mounted.editor, first, last)
    expect(copy(mounted).text).toBe(copied)
  })

  it.each([
    ['to the start of code', 'a **b**\n\n```ts\nc\n```', 'a **b**'],
    ['to the start of a list', 'a **b**\n\n- c', 'a **b**'],
    ['to the start of the next item', '- a **b**\n- c', '- a **b**\n-'],
  ])('a line %s, and only its line break', (_, content, pasted) => {
    const mounted = mountEditor(content)
    selectText(mounted.editor, 'a', 'c')
    const { from, to } = mounted.editor.state.selection
    mounted.editor.commands.setTextSelection({ from, to: to - 1 })
    const copied = copy(mounted)
    expect(copied.text).toBe('a b')
    const other = mountEditor('')
    paste(other, copied.text, copied.html)
    expect(other.markdown().trimEnd()).toBe(pasted)
  })

  it.each([
    ['1. a\n2. b\n3. c', 'b', 'c', '2. b\n3. c'],
    ['| a | b |\n| --- | --- |\n| c | d |\n\ne', 'b', 'e', '|  | b |\n| --- | --- |\n| c | d |\n\ne'],
    ['e\n\n| a | b |\n| --- | --- |\n| c | d |', 'e', 'c', 'e\n\n| a | b |\n| --- | --- |\n| c |  |'],
  ])('of %j a part with its numbers and columns', (content, first, last, part) => {
    const mounted = mountEditor(content)
    selectText(mounted.editor, first, last)
    const copied = copy(mounted)
    const other = mountEditor('')
    paste(other, copied.text, copied.html)
    expect([copied.text, other.markdown()]).toEqual([part, part])
  })

  it('the words of an item or a cell without the list or table', () => {
    const mounted = mountEditor('1. one **two**\n\n| a | b |\n| --- | --- |\n| c | d |')
    const isCopied = (words: string) => {
      const { text: copied, html } = copy(mounted)
      const other = mountEditor('')
      paste(other, copied, html)
      expect([copied, other.markdown()]).toEqual([words.replaceAll('*', ''), words])
    }
    selectText(mounted.editor, 'one', 'two')
    isCopied('one **two**')
    mounted.editor.state.doc.descendants((node, at) => {
      if (node.type.name === 'tableCell' && node.textContent === 'd')
        mounted.editor.commands.setCellSelection({ anchorCell: at, headCell: at })
    })
    isCopied('d')
  })

  it('everything so that another editor has the same text', () => {
    const mounted = mountEditor(text)
    mounted.editor.commands.selectAll()
    const copied = copy(mounted)
    expect(copied.text).toBe(text)
    const other = mountEditor('')
    paste(other, copied.text, copied.html)
    expect(other.markdown()).toBe(text)
  })

  it('no address of a picture that still uploads', () => {
    const mounted = mountEditor('a\n\nb')
    mounted.editor.commands.insertContentAt(3, {
      type: 'image',
      attrs: { src: 'blob:x', uploading: true, uploadId: 'u' },
    })
    mounted.editor.commands.selectAll()
    const copied = copy(mounted)
    expect(copied.text).toBe('a\n\nb')
    const other = mountEditor('')
    paste(other, copied.text, copied.html)
    expect(other.markdown()).toBe('a\n\nb')
  })
})
