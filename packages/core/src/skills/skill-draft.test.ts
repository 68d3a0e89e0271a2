import { beforeEach, expect, it } from 'vitest'
import { SkillSchema } from '../api/endpoints/skills.ts'
import { changedParts, draftAfterSave, draftOf, followSaved, skillUpdateOf, useSkillDrafts } from './skill-draft.ts'

const file = (id: string, path: string, content = path) => ({ id, path, content })
const skillAt = (minute: number, fields: object = {}) =>
  SkillSchema.parse({
    id: 's',
    name: 'tone',
    description: 'How we write',
    content: 'Be brief.',
    files: [file('1', 'a.md'), file('2', 'b.md')],
    updated_at: `2026-03-05T09:0${minute}:00Z`,
    ...fields,
  })
const saved = skillAt(0)
beforeEach(() => useSkillDrafts.setState(useSkillDrafts.getInitialState(), true))

it('refuses a skill whose files or text cannot be read, which a save would delete', () => {
  const read = (fields: object) => SkillSchema.safeParse({ id: 's', ...fields })
  expect(read({}).data).toMatchObject({ content: '', files: [] })
  expect(read({ files: null }).success).toBe(true)
  for (const fields of [
    { files: 'x' },
    { files: [{ path: 1 }] },
    { files: [{ path: 'a', content: 1 }] },
    { content: {} },
  ])
    expect(read(fields).success).toBe(false)
})

it('takes the server’s text after a save, but for what was typed meanwhile', () => {
  const sent = draftOf(saved)
  const answer = skillAt(1, { name: 'Tone', description: 'Normal', files: [file('8', 'a.md'), file('9', 'b.md')] })
  const draft = {
    ...sent,
    description: 'Typed on',
    files: [file('1', 'moved.md'), file('2', 'b.md'), file('', 'new.md')],
  }
  expect(draftAfterSave(draft, sent, answer)).toEqual({
    name: 'Tone',
    description: 'Typed on',
    content: 'Be brief.',
    files: [file('8', 'moved.md', 'moved.md'), file('9', 'b.md'), file('', 'new.md')],
  })
  expect(draftAfterSave(sent, sent, answer).files).toBe(answer.files)
})

it('sends trimmed names, and no file without a path', () => {
  const draft = { name: ' a ', description: '  ', content: ' x ', files: [file('1', ' '), file('2', 'b.md')] }
  expect(skillUpdateOf(draft)).toEqual({ name: 'a', description: '', content: ' x ', files: [file('2', 'b.md')] })
})

it('keeps a draft through other people’s saves, and says when it would replace them', () => {
  const { change } = useSkillDrafts.getState()
  const draftNow = (skill: typeof saved) => followSaved(useSkillDrafts.getState().drafts['s'], skill)
  change(saved, () => ({ description: 'Mine' }))

  const otherPart = draftNow(skillAt(1, { content: 'Theirs' }))
  expect(otherPart).toMatchObject({ draft: { description: 'Mine', content: 'Theirs' }, replacesNewer: false })
  const samePart = draftNow(skillAt(1, { description: 'Theirs' }))
  expect(samePart).toMatchObject({ draft: { description: 'Mine' }, replacesNewer: true })
  expect(draftNow(skillAt(1, { description: 'Mine' }))).toMatchObject({ replacesNewer: false })

  // A request that was sent before the save.
  const answer = skillAt(2, { description: 'Mine' })
  change(saved, () => ({ name: 'typed on' }))
  useSkillDrafts.getState().settle({ ...draftOf(saved), description: 'Mine' }, answer)
  expect(changedParts(draftNow(saved).draft, answer)).toEqual(['name'])
  useSkillDrafts.getState().discard('s')
  expect(draftNow(answer).draft).toEqual(draftOf(answer))
})
