/*
 * Checks that an address is matched to a source by its host, and for the skill hub also by its
 * port and path.
 */
import { expect, it } from 'vitest'
import { detectImportSource } from './import-source.ts'

const sources = {
  clawhub: 'registry.example',
  skills_sh: 'directory.example',
  github: 'github.com',
  skillhub: 'hub.example:7430',
}

// The refused skill hub rows each break one condition: too few path parts, too many, or another
// port.
it.each([
  ['registry.example/owner/tone', 'clawhub'],
  [' HTTPS://www.Registry.example/owner/tone', 'clawhub'],
  ['directory.example', 'skills_sh'],
  ['github.com/owner/repo', 'github'],
  ['http://hub.example:7430/Space/team/pdf/', 'skillhub'],
  ['hub.example:7430/any/SKILL.md', 'skillhub'],
  ['hub.example:7430/space/global', undefined],
  ['hub.example:7430/space/a/b/c', undefined],
  ['hub.example:9000/space/global/pdf', undefined],
  ['elsewhere.example/github.com', undefined],
  ['not an address', undefined],
  ['  ', undefined],
])('takes "%s" for %s', (address, source) => expect(detectImportSource(address, sources)).toBe(source))

it('knows no source that the server did not name', () => {
  // A source without a host must not match the text "undefined".
  expect(detectImportSource('undefined/x', {})).toBeUndefined()
})
