/*
 * Checks the way from the bytes of an archive through readZip to skillFromFiles.
 */
import { expect, it } from 'vitest'
import { zip } from '../testing/zip.ts'
import { skillFromFiles } from './skills.ts'
import { readZip, UnreadableArchive } from '../engine/zip.ts'

it('finds the skill in an archive, wherever its folder lies', () => {
  const main = '---\nname: "Tone"\ndescription: How we write\n---\n\nBe brief, 簡潔に。'
  const files = readZip(
    zip({ 'pack/tone/SKILL.md': main, 'pack/tone/words/visits.md': 'visit, not job', 'pack/other.md': 'x' }),
  )
  // Paths become relative to the folder of SKILL.md, and pack/other.md is left out because it lies
  // outside that folder.
  expect(skillFromFiles(files)).toEqual({
    ok: true,
    skill: {
      name: 'Tone',
      description: 'How we write',
      content: main,
      files: [{ path: 'words/visits.md', content: 'visit, not job' }],
    },
  })
})

it('refuses what is no archive, and archives without a skill', () => {
  // Bytes that are no archive throw, whereas a readable archive without SKILL.md gives a result
  // with ok: false.
  expect(() => readZip(Buffer.from('Hello'))).toThrow(UnreadableArchive)
  expect(skillFromFiles(readZip(zip({ 'README.md': 'Hello' })))).toMatchObject({ ok: false })
})
