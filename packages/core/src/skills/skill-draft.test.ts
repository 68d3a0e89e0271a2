/*
 * Exercises unsaved skill edits from typing to saving. The tests record edits with change, lay
 * them over a saved skill with shown, and imitate a save by handing settle the sent edits and the
 * server's answer. All of them edit the skill 's' in one shared store, so the drafts are reset
 * before each test. Passing another skillAt to shown plays a colleague's save.
 */
import { beforeEach, expect, it } from 'vitest'
import { SkillSchema } from '../api/endpoints/skills.ts'
import { hasUnsentText, resetAllRegisteredDrafts } from '../drafts/draft-cleanup.ts'
import { skillUpdateOf, useSkillDrafts, withEdits, type SkillDraft } from './skill-draft.ts'

const file = (id: string, path: string, content = path) => ({ id, path, content })
/**
 * The minute must be a single digit, because it follows a literal 0 in the timestamp.
 */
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
beforeEach(resetAllRegisteredDrafts)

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

it('sends trimmed names, and no file without a path', () => {
  const draft = { name: ' a ', description: '  ', content: ' x ', files: [file('1', ' '), file('2', 'b.md')] }
  expect(skillUpdateOf(draft)).toEqual({ name: 'a', description: '', content: ' x ', files: [file('2', 'b.md')] })
})

const { change, settle } = useSkillDrafts.getState()
/**
 * Reads the state anew on each call. A result that is held on to stays a snapshot, because change
 * builds new objects instead of altering the old ones.
 */
const edits = () => useSkillDrafts.getState().edits['s'] ?? {}
const shown = (skill = saved) => withEdits(skill, edits())
const textsOf = ({ files }: SkillDraft) => Object.fromEntries(files.map(({ path, content }) => [path, content]))
const write = (path: string, content: string) =>
  change(saved, ({ files }) => ({ files: files.map((one) => (one.path === path ? { ...one, content } : one)) }))

it('puts edits on top of what others save, and says when it would replace their text', () => {
  change(saved, () => ({ description: 'Mine' }))
  write('a.md', 'mine')
  // The ids differ from the saved ones on purpose: edits find their file by path. The text of a.md
  // is still the one that the edit started from, so nothing newer is replaced.
  const theirs = { content: 'Theirs', files: [file('7', 'a.md'), file('8', 'b.md', 'theirs'), file('9', 'new.md')] }
  const both = shown(skillAt(1, theirs))
  expect(both).toMatchObject({
    draft: { description: 'Mine', content: 'Theirs' },
    changed: ['description', 'files'],
    replacesNewer: false,
  })
  expect(textsOf(both.draft)).toEqual({ 'a.md': 'mine', 'b.md': 'theirs', 'new.md': 'new.md' })

  const samePart = skillAt(1, { description: 'Theirs' })
  expect(shown(samePart)).toMatchObject({ draft: { description: 'Mine' }, replacesNewer: true })
  // The edit is still pending, so it keeps 'How we write' as its start although the saved text is
  // now 'Theirs'. Starting from 'Theirs' would silence the warning.
  change(samePart, () => ({ description: 'Mine, and more' }))
  expect(shown(samePart).replacesNewer).toBe(true)
  // A description that equals the saved one no longer counts as a change. The edit of a.md does,
  // because it brings back a file that is now gone.
  expect(shown(skillAt(1, { description: 'Mine, and more', files: [] })).changed).toEqual(['files'])
})

it('keeps a file that was changed by somebody else when it was deleted or renamed here', () => {
  // Renames a.md and drops b.md. The store sees a rename as a deletion of the old path plus a new
  // text, which is why a.md and moved.md both remain once a.md has changed elsewhere.
  change(saved, () => ({ files: [file('1', 'moved.md', 'a.md')] }))
  expect(textsOf(shown().draft)).toEqual({ 'moved.md': 'a.md' })
  const theirs = skillAt(1, { files: [file('1', 'a.md', 'theirs'), file('2', 'b.md')] })
  expect(textsOf(shown(theirs).draft)).toEqual({ 'a.md': 'theirs', 'moved.md': 'a.md' })
})

it('forgets the deletion of a file once a save has kept the file, because a colleague had changed it', () => {
  change(saved, () => ({ name: 'Tone', files: [file('2', 'b.md')] }))
  const theirs = skillAt(1, { files: [file('1', 'a.md', 'theirs'), file('2', 'b.md')] })
  const { draft } = shown(theirs)
  const answer = skillAt(2, draft)
  // The deletion is among the sent edits, so it is dropped. Moving its start to 'theirs' instead
  // would make it delete the colleague's text.
  settle(edits(), answer)
  expect(shown(answer)).toMatchObject({ draft: { name: 'Tone', files: theirs.files }, changed: [] })
})

it('takes the server’s text after a save, except for what was typed meanwhile', () => {
  change(saved, () => ({ name: 'Tone ', description: 'Sent' }))
  const sent = edits()
  // Going back to the first description leaves an edit with equal ends, which must not be thrown
  // away: after the save it starts from 'Sent' and is a change again.
  change(saved, () => ({ description: 'How we write', content: 'Typed on' }))
  const answer = skillAt(1, { name: 'Tone', description: 'Sent', files: [file('8', 'a.md'), file('9', 'b.md')] })
  settle(sent, answer)
  expect(shown(answer)).toEqual({
    draft: { name: 'Tone', description: 'How we write', content: 'Typed on', files: answer.files },
    changed: ['description', 'content'],
    replacesNewer: false,
  })
  // With nothing left, the skill's entry disappears instead of staying as an empty object.
  settle(edits(), answer)
  expect(useSkillDrafts.getState().edits).toEqual({})
})

it('counts edits as unsent text, even if they are too long to be stored', () => {
  expect(hasUnsentText()).toBe(false)
  write('a.md', 'x'.repeat(600_000))
  expect(hasUnsentText()).toBe(true)
  // Typing the original text again keeps the entry, but its two ends are equal, so it no longer
  // counts as unsent.
  write('a.md', 'a.md')
  expect(hasUnsentText()).toBe(false)
})
