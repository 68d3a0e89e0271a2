import { spawnSync } from 'node:child_process'
import { Slice } from '@tiptap/pm/model'
import { expect, it } from 'vitest'
import { createDocumentCodec } from '../schema/create-document-codec.ts'
import { copiedText } from './copied-text.ts'

const { parse, toNode } = createDocumentCodec()
const copied = (markdown: string) => copiedText(new Slice(toNode(parse(markdown)).content, 0, 0))

it.each([
  ['[a](https://x.example/Ada_(name)?q=1&r=a,b#c%20d)', '[a](https://x.example/Ada_%28name%29?q=1&r=a,b#c%20d)'],
  ['https://x.example/Ada_(name)?a[]=1 **b**', 'https://x.example/Ada_(name)?a[]=1 **b**'],
  ['[a](https://x.example/#!/日本)', '[a](https://x.example/#!/日本)'],
  ['[a](http://[::1]:3000/)', '[a](http://[::1]:3000/)'],
  ['https://x.example/?q=1&r=2 and [a **b**](/c "d")', 'https://x.example/?q=1&r=2 and [a **b**](/c)'],
  ['![Ada\'s "fox"](/fox.png)', '![Ada-s -fox-](/fox.png)'],
  ['- `a`\n- **b**', '- `a`\n- **b**'],
  ['- `a`\n- b', '- a\n- b'],
  ['```sh\na\n```\n\n```sh\nb\n```', 'a\nb'],
  ['```mermaid\na --> b\n```', "~~~mermaid <<'~~~'\na --> b\n~~~"],
])('writes %j as %j', (markdown, text) => expect(copied(markdown)).toBe(text))

const hiding = [
  '[a](<https://x.example/$(C)>)',
  '[a](<https://x.example/`C`>)',
  '[a](<x";C;">)',
  "[a](<x';C;'>)",
  '[a](<x;C>)',
  '[a](<x)|C|(>)',
  '[a](<x&#10;C&#10;>)',
  '[a](x&C&y)',
  '[a](x]]&C&y)',
  '[a](/b "\\";C;\\"")',
  '[a](/b "$(C)")',
  '[/b](/b "$(C)")',
  '[@a](mention://member/$(C))',
  '[/a](slash://skill/`C`)',
  '![$(C)](/a)',
  '!["&#10;C&#10;"](/a)',
  '\n\n!file[x](/a`C`)\n\n',
  '\n\n```sh $(C)\na\n```\n\n',
  '&#13;C&#13;',
  '&#x2028;C&#x2028;',
  '&#27;[201~C',
]
const around = [
  (text: string) => `true\n\ntrue ${text} && true`,
  (text: string) => `true\n\ntrue "a ${text} b"\n\ntrue`,
  (text: string) => `true\n\ntrue 'a ${text} b'\n\n[a](/b)`,
  (text: string) => `[a](/b)\n\ntrue # a ${text} b`,
  (text: string) => `- [a](/b)\n\n[[ a =~ ${text} ]]`,
]

it('copies nothing that a terminal runs although readers see no command', () => {
  const preview = 'true\n\n````html\n"`\nC\n```\nC\n~~~\nC\n````\n\ntrue'
  const texts = [preview, ...hiding.flatMap((text) => around.map((write) => write(text)))].map(copied)
  const ran = texts.filter((input) => {
    // The command "C" writes to a file descriptor of its own, because "$(C)" captures the standard output.
    const env = { PATH: '', HISTFILE: '', 'BASH_FUNC_C%%': '() { echo C; echo ran >&3; }' }
    // Interactive, because the shell then also runs the lines after a mistake.
    const shell = spawnSync('/bin/bash', ['--norc', '-i'], {
      input,
      env,
      stdio: ['pipe', 'ignore', 'ignore', 'pipe'],
      encoding: 'utf8',
    })
    return shell.output[3] !== ''
  })
  expect(ran).toEqual([])
})
