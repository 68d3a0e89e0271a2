/*
 * Tests the skill page in a real browser against a small fake server that `open` builds for each
 * test. The server keeps one skill in `held`, and a save waits for the promise `answer`, so a test
 * decides when saving succeeds or fails and can act in between. Drafts live in a store outside the
 * page, which is why it is reset before each test and why a draft can outlast an unmounted page.
 * Two tests and part of a third render `FileViewer` alone, without page or server.
 */
import '@quorvel/ui/styles.css'
import { ApiError } from '@quorvel/core/api/api-error.ts'
import { SkillSchema, type Skill, type SkillUpdate } from '@quorvel/core/api/endpoints/skills.ts'
import { endEntry } from '@quorvel/core/cache/entries.ts'
import { skillKeys } from '@quorvel/core/skills/skill-data.ts'
import { useSkillDrafts } from '@quorvel/core/skills/skill-draft.ts'
import { Toaster } from '@quorvel/ui/testing/toaster.tsx'
import { beforeEach, expect, it, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { show } from '../../issues/pickers/pickers.test-support.tsx'
import { FileViewer } from './file-viewer.tsx'
import { SkillDetailPage } from './skill-detail-page.tsx'

beforeEach(async () => {
  // `true` replaces the whole state instead of merging into it, so no draft from an earlier test
  // remains.
  useSkillDrafts.setState(useSkillDrafts.getInitialState(), true)
  await page.viewport(1280, 800)
})

/**
 * The frontmatter repeats the page's name, and the 30 repeated paragraphs make the text tall
 * enough to be cut off in the preview.
 */
const skill = SkillSchema.parse({
  id: 's',
  workspace_id: 'acme',
  name: 'tone',
  description: 'How we write',
  content: `---\nname: tone\n---\n\nBe brief.\n\n${'Say one thing.\n\n'.repeat(30)}`,
  files: [{ id: '1', path: 'words.md', content: 'visit' }],
  created_by: 'mira',
  created_at: '2026-03-05T09:00:00Z',
  updated_at: '2026-03-05T09:00:00Z',
})

interface OpenOptions {
  userId?: string
  versions?: boolean
  other?: Partial<Skill>
}

/**
 * Renders the page and returns once the content is visible. By default the user is the skill's
 * creator; `other` overrides fields of the skill, and `versions: false` makes the version list
 * fail.
 */
async function open({ userId = 'mira', versions = true, other }: OpenOptions = {}) {
  let held: Skill = { ...skill, ...other }
  let saves = 1
  // Settles only once: after `resolve`, later saves are answered without waiting, and after
  // `reject`, each save on this server fails.
  const answer = Promise.withResolvers<void>()
  // Stands in for the server's save. The first one raises `saves` from 1 to 2, gives the files new
  // ids such as `2-0` and sets a new `updated_at`. An update without `files` leaves the skill with
  // none.
  const updateSkill = vi.fn(async (_id: string, { files = [], ...fields }: SkillUpdate) => {
    await answer.promise
    saves += 1
    held = {
      ...held,
      ...fields,
      files: files.map((file, index) => ({ ...file, id: `${saves}-${index}` })),
      updated_at: `2026-03-05T09:0${saves}:00Z`,
    }
    return held
  })
  const screen = await show(
    <>
      <div style={{ height: 780 }}>
        <SkillDetailPage skillId="s" />
      </div>
      <Toaster />
    </>,
    {
      userId,
      server: {
        getSkill: async () => held,
        updateSkill,
        listSkillVersions: async () => {
          if (!versions) throw new ApiError('No', 500, 'No')
          // The version number is the save counter, so the first save appears as version 2.
          return [{ id: 'v', version: saves, source: 'update', created_by: 'mira', created_at: held.updated_at }]
        },
        listLabelsForResource: async () => ({ labels: [] }),
        listSkills: async () => [held],
      },
    },
  )
  // Waits for the first load, so that tests don't act on a page that is still empty.
  await expect.element(page.getByText('Be brief.')).toBeVisible()
  /** Changes the skill on the server, without an event. */
  const saveTheirs = (theirs: Partial<Skill>) => {
    held = { ...held, ...theirs }
  }
  return { ...screen, updateSkill, answer, saveTheirs }
}
const nameField = () => page.getByRole('textbox', { name: 'Name' })

it('keeps what is typed while a save runs, and names the version', async () => {
  const { updateSkill, answer } = await open()
  await nameField().fill('voice ')
  await expect.element(page.getByText('Not saved: Name')).toBeVisible()
  await page.getByRole('button', { name: 'Save' }).click()
  // The save is still waiting for `answer` here, so this text is typed in the middle of it.
  await nameField().fill('voice and tone')
  answer.resolve()
  await expect.element(page.getByText('Saved as version 2')).toBeVisible()
  await expect.element(nameField()).toHaveValue('voice and tone')
  await expect.element(page.getByText('Not saved: Name')).toBeVisible()
  // The request carries the name as it was at the click, without the trailing space. What was
  // typed later remains unsaved, and discarding it returns to this saved name.
  expect(updateSkill.mock.calls[0]?.[1].name).toBe('voice')
  await page.getByRole('button', { name: 'Discard' }).click()
  await expect.element(nameField()).toHaveValue('voice')
})

it('leaves space for the save bar below the line with the caret', async () => {
  await show(
    <div style={{ height: 400 }}>
      <FileViewer path="SKILL.md" content={skill.content} mode="raw" takeFocus />
    </div>,
  )
  const field = page.getByRole('textbox').element()
  await expect.poll(() => document.activeElement).toBe(field)
  // Moves the caret to the end of the text, which has far more lines than fit into 400 pixels.
  await userEvent.keyboard('{Control>}{End}{/Control}')
  // The space is below the last line, so the text must be scrolled to its very end.
  await expect.poll(() => field.scrollHeight - field.clientHeight - field.scrollTop).toBeLessThan(5)
})

it('does not cut off a long name, description or path', async () => {
  // These are 200, 560 and 285 characters long, too much for a single line in a window 1280 pixels
  // wide.
  const [name, description, path] = ['name-'.repeat(40), 'Writes notes. '.repeat(40), `${'folder/'.repeat(40)}a.txt`]
  await open({ other: { name, description, files: [{ id: 'f', path, content: 'a\u{E0073}' }] } })
  const file = page.getByRole('button', { name: path })
  for (const shown of [page.getByRole('heading', { name }), page.getByRole('paragraph').getByText(description), file]) {
    const element = shown.element()
    // A scroll size larger than the client size would mean that part of the text is cut off or
    // overflows.
    expect([element.scrollWidth, element.scrollHeight]).toEqual([element.clientWidth, element.clientHeight])
  }
})

it('shows the head of SKILL.md in its preview only if it says more than the page', async () => {
  // There is only a head and no body. As long as it matches the given skill, nothing is left to
  // show; with another name it differs and must appear.
  const content = '---\nname: tone\ndescription: How we write\n---\n'
  const { rerender } = await show(<FileViewer path="SKILL.md" content={content} skill={skill} mode="preview" />)
  await expect.element(page.getByRole('region')).toHaveTextContent('This file is empty')
  const renamed = { ...skill, name: 'voice' }
  await rerender(<FileViewer path="SKILL.md" content={content} skill={renamed} mode="preview" />)
  await expect.element(page.getByRole('region')).toHaveTextContent('name: tone')
})

// The character lies outside the basic plane, so the preview writes it as two escapes. Raw mode
// has to hold the real character, or editing would save the escapes as text.
it('shows the invisible characters of a text file until somebody edits it', async () => {
  const { rerender } = await show(<FileViewer path="a.txt" content={'a\u{E0073}'} mode="preview" />)
  const field = page.getByRole('textbox')
  await expect.element(field).toHaveValue(String.raw`a\udb40\udc73`)
  await rerender(<FileViewer path="a.txt" content={'a\u{E0073}'} mode="raw" />)
  await expect.element(field).toHaveValue('a\u{E0073}')
})

it('has the draft again after the page was left, also when the save fails', async () => {
  const { unmount, answer } = await open()
  await nameField().fill('voice')
  await page.getByRole('button', { name: 'Save' }).click()
  answer.reject(new ApiError('The name is taken.', 409, 'Conflict'))
  await expect.element(page.getByText('The name is taken.')).toBeVisible()
  await unmount()
  // This server starts with the original name again, so `voice` can only come from the draft
  // store.
  await open()
  await expect.element(nameField()).toHaveValue('voice')
  // A name of nothing but spaces counts as missing and blocks saving.
  await nameField().fill('  ')
  await expect.element(page.getByRole('button', { name: 'Save' })).toBeDisabled()
})

it('says when saving would replace what somebody else has saved, and keeps the rest of it', async () => {
  const { updateSkill, answer, saveTheirs } = await open()
  await nameField().fill('mine')
  // Changes the server behind the page's back, so the page can learn of it only when it tries to
  // save.
  saveTheirs({ name: 'theirs', description: 'Also theirs', updated_at: '2026-03-05T10:00:00Z' })
  await page.getByRole('button', { name: 'Save' }).click()
  await expect.element(page.getByText(/Someone else saved this skill/)).toBeVisible()
  await expect.element(nameField()).toHaveValue('mine')
  await expect.element(page.getByText('Also theirs').first()).toBeVisible()
  // The first click ends in the warning and sends nothing. The call checked below therefore
  // belongs to the second click.
  expect(updateSkill).not.toHaveBeenCalled()
  answer.resolve()
  await page.getByRole('button', { name: 'Save' }).click()
  // Still version 2, because `saveTheirs` does not raise the save counter.
  await expect.element(page.getByText('Saved as version 2')).toBeVisible()
  expect(updateSkill.mock.calls[0]?.[1]).toMatchObject({ name: 'mine', description: 'Also theirs' })
  await expect.element(page.getByText(/Not saved/)).not.toBeInTheDocument()
})

it('shows the unsaved texts of a skill that somebody has deleted', async () => {
  const { client } = await open()
  await nameField().fill('mine')
  // Puts the cached skill into the state of a 404 answer while the draft still holds an edited
  // name.
  endEntry(client, skillKeys.one('acme', 's'), new ApiError('Gone', 404, 'Not Found'))
  await expect.element(page.getByRole('textbox', { name: 'Name' })).toHaveValue('mine')
  // The description was not edited, so it disappears with the skill and only the changed field
  // remains. Discarding that removes the last of it.
  await expect.element(page.getByText('How we write')).not.toBeInTheDocument()
  await page.getByRole('button', { name: 'Discard' }).click()
  await expect.element(nameField()).not.toBeInTheDocument()
})

it('cuts a long text, and shows no head of it', async () => {
  await open()
  // The head only repeats the name that the page already shows, so the preview leaves it out.
  await expect.element(page.getByText('name: tone')).not.toBeInTheDocument()
  await page.getByRole('button', { name: 'Show all' }).click()
  await expect.element(page.getByRole('button', { name: 'Show less' })).toBeVisible()
})

it('lets others read, and tells them why they cannot edit', async () => {
  // A user who is not the creator, combined with a failing version list, which has to show as a
  // dash instead of breaking the page.
  await open({ userId: 'priya', versions: false })
  await expect.element(page.getByText(/only Mira Halvorsen and workspace admins can edit this skill/)).toBeVisible()
  await expect.element(page.getByRole('button', { name: 'Version history: —' }).first()).toBeVisible()
  for (const name of ['Edit', 'Add', 'Save'])
    await expect.element(page.getByRole('button', { name, exact: true })).not.toBeInTheDocument()
  await page.getByRole('button', { name: 'More actions' }).click()
  await expect.element(page.getByRole('menuitem', { name: 'Add to agents' })).toBeVisible()
  await expect.element(page.getByRole('menuitem', { name: 'Delete' })).not.toBeInTheDocument()
  // Closes the menu, so that the test does not end with it open.
  await userEvent.keyboard('{Escape}')
})
