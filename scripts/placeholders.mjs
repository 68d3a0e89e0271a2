import { execFileSync } from 'node:child_process'
import { places } from './places.mjs'

/** Lists what only stands in for a feature that is still to come. Each such place has a comment line "placeholder: what comes here". */
const mark = ['// placeholder', ': '].join('')
let found = ''
try {
  found = execFileSync('git', ['grep', '--untracked', '-n', '-F', mark, '--', 'apps', 'packages', 'standins'], {
    cwd: places.root,
    encoding: 'utf8',
  })
} catch {
  // git answers with an error when nothing is found.
}
const lines = found.split('\n').filter(Boolean)
for (const line of lines) {
  const [file, number, ...text] = line.split(':')
  console.log(`${file}:${number}  ${text.join(':').split(mark)[1]}`)
}
console.log(`${lines.length} placeholders`)
