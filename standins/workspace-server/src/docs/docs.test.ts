/*
 * Checks how saves of a document are merged and how they are gathered into versions. The first
 * cases call the merge alone; the others save through `updateDoc` with a test team whose clock is
 * moved by hand.
 */
import { expect, it } from 'vitest'
import { createTeam } from '../testing/team.ts'
import { createDoc, docVersions, updateDoc } from './docs.ts'
import { mergeTexts } from './merge.ts'

const base = 'One\n\nTwo\n\nThree'

// The columns are the case, both edits of `base`, and the merged text, where undefined means that
// the edits clash.
it.each([
  ['different blocks', 'One!\n\nTwo\n\nThree', 'One\n\nTwo\n\nThree!', 'One!\n\nTwo\n\nThree!'],
  ['a new block beside a change', 'One\n\nTwo\n\nThree\n\nFour', '1\n\nTwo\n\nThree', '1\n\nTwo\n\nThree\n\nFour'],
  ['the same change', 'One\n\n2\n\nThree', 'One\n\n2\n\nThree', 'One\n\n2\n\nThree'],
  ['a block that one of them deleted', 'One\n\nThree', 'One\n\n2\n\nThree', undefined],
  ['two ends', `${base}\n\nMine`, `${base}\n\nTheirs`, undefined],
])('merges edits of %s', (_, mine, theirs, merged) => {
  expect(mergeTexts(base, mine, theirs)).toBe(merged)
  // Swapping the sides must not change the result.
  expect(mergeTexts(base, theirs, mine)).toBe(merged)
})

it('merges a save over newer text, refuses one that clashes, and brings an older version back', () => {
  const team = createTeam()
  const { me, store } = team
  const ana = team.join('ana', 'member')
  const first = createDoc(me, { title: 'Plan', content: base })
  const second = updateDoc(ana, first, { base_revision: first.revision, content: 'One\n\nTwo\n\nThree by Ana' })
  // Based on the first revision although Ana has saved since, so it has to be merged with her
  // third block.
  const merged = updateDoc(me, second, { base_revision: first.revision, content: 'One by me\n\nTwo\n\nThree' })
  expect(merged.content).toBe('One by me\n\nTwo\n\nThree by Ana')
  expect(() => updateDoc(ana, merged, { base_revision: first.revision, content: 'One by Ana\n\nTwo' })).toThrow(
    /same passage/,
  )

  // One minute is well within a sitting, so an ordinary save by `me` would join version 3. The
  // restore opens version 4 all the same.
  team.wait(60_000)
  expect(docVersions.list(store, { parentId: first.id }).map(({ author_id }) => author_id)).toEqual([
    me.userId,
    ana.userId,
    me.userId,
  ])
  const restored = updateDoc(me, merged, { base_revision: merged.revision, action: 'restore', action_ref: 1 })
  expect(restored).toMatchObject({ content: base, version_count: 4 })
})

it('keeps what several people write live in one sitting as one version with all of them', () => {
  const team = createTeam()
  const { me, store } = team
  const ana = team.join('ana', 'member')
  let doc = createDoc(me, { title: 'Plan', content: 'One' })
  // Longer than a sitting, so Ana's first edit opens version 2 instead of joining the one from the
  // creation.
  team.wait(20 * 60_000)
  for (const [by, content] of [
    [ana, 'One.'],
    [me, 'One. Two.'],
    [ana, 'One. Two. Three.'],
  ] as const)
    doc = updateDoc(by, doc, { base_revision: doc.revision, content }, { isTogether: true })
  const versions = docVersions.list(store, { parentId: doc.id })
  // Ana saved twice but is listed once, and contributors stand in the order of their first edit.
  expect(versions.map(({ contributors }) => contributors.map(({ id }) => id))).toEqual([
    [me.userId],
    [ana.userId, me.userId],
  ])
})
