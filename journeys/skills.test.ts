/*
 * Follows one skill from a folder on disk through import, editing, restoring and a save from
 * elsewhere. `writeSkills` prepares the folder, and the single test then works through the window;
 * each part builds on the version the previous one left. The server is called directly only at the
 * end, to change the skill behind the window's back.
 */
import { mkdirSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { expect, it } from 'vitest'
import { places } from '../scripts/places.mjs'
import { startApplication } from './support/application.ts'
import { callServer } from './support/call-server.ts'
import { startServer } from './support/server.ts'

/** Creates a folder with one valid skill, and one with too many files. */
function writeSkills(): string {
  const folder = join(places.data, 'know-how')
  const files: Record<string, string> = {
    'maps/SKILL.md': '---\nname: maps\ndescription: >\n  Read the\n  legend.\n---\n\n# Maps\n\nNorth is up.\n',
    'maps/地図/凡例.md': '青は水\n',
    'maps/map.png': 'not for agents',
    'heap/SKILL.md': 'Too much.',
  }
  // Together with `SKILL.md` this makes 514 files in `heap`, enough for the import to refuse it
  // and offer only `maps`.
  for (let index = 0; index < 513; index += 1) files[`heap/${index}.md`] = 'x'
  for (const [path, text] of Object.entries(files)) {
    mkdirSync(dirname(join(folder, path)), { recursive: true })
    writeFileSync(join(folder, path), text)
  }
  return folder
}

it('imports a folder, edits a skill across tabs, restores a version, and follows the saves of others', async () => {
  const server = await startServer()
  const application = await startApplication({ server })
  const page = await application.window()
  const dialog = page.getByRole('dialog')
  await page.getByText('Team', { exact: true }).click()
  await page.getByRole('link', { name: 'Skills' }).click()
  await page.getByRole('button', { name: 'New skill' }).click()
  await page.getByRole('menuitem', { name: /from this machine/ }).click()
  await page.locator('input[webkitdirectory]').setInputFiles(writeSkills())
  await dialog.getByText(/^Too many files/).waitFor()
  await dialog.getByRole('button', { name: 'Import 1 skill' }).click()
  await dialog.getByText('Imported: 1. Not imported: 0.').waitFor()
  await dialog.getByRole('button', { name: 'Done' }).click()

  await page.getByRole('row', { name: /^maps/ }).click()
  // The `>` in the front matter folds line breaks into spaces, so the two lines of the description
  // must show as one sentence.
  await page.getByText('Read the legend.').first().waitFor()
  await page.getByRole('button', { name: '地図/凡例.md' }).click()
  await page.getByText('青は水').waitFor()
  // `count` doesn't wait, so this comes after the text of another file has shown; earlier, 0 could
  // just mean that the list was not there yet.
  expect(await page.getByText('map.png').count()).toBe(0)

  // An unsaved move of a file must survive switching to another tab of the page.
  await page.getByRole('button', { name: 'More actions for 地図/凡例.md' }).click()
  await page.getByRole('menuitem', { name: 'Rename or move' }).click()
  await page.getByRole('textbox', { name: 'Rename or move' }).fill('legend.md')
  await page.keyboard.press('Enter')
  await page.getByRole('button', { name: 'Add file' }).click()
  await page.keyboard.type('new.md')
  await page.keyboard.press('Enter')
  const editor = page.getByRole('textbox', { name: 'Text of new.md' })
  // `keyboard.type` writes to whatever has the focus, so the new file's editor must have it before
  // the text is typed.
  await editor.and(page.locator(':focus')).waitFor()
  await page.keyboard.type('Hello')
  await expect.poll(() => editor.inputValue()).toBe('Hello')
  await page.getByText('Not saved: Files').waitFor()
  await page.getByRole('button', { name: 'New tab' }).click()
  // The notice belongs to the skill's tab and must go away while another one is in front. Saving
  // after the return then has to include both the moved and the added file.
  await page.getByText('Not saved: Files').waitFor({ state: 'hidden' })
  await page.getByRole('tab', { name: 'maps' }).click()
  await page.getByRole('button', { name: 'Save' }).click()
  await page.getByText('Saved as version 2').waitFor()

  await page.getByRole('button', { name: 'Version history: v2' }).click()
  await page.getByRole('tab', { name: /^v1/ }).click()
  await page.getByRole('button', { name: 'Restore' }).click()
  await page.getByRole('alertdialog').getByRole('button', { name: 'Restore' }).click()
  // Restoring adds a version instead of going back: the import is v1, the save v2, and the
  // restored content becomes v3. The file is then listed under its first path again, no longer as
  // `legend.md`.
  await page.getByRole('tab', { name: /^v3 Current/ }).waitFor()
  await page.getByRole('tab', { name: '地図/凡例.md' }).waitFor()

  // Another user saves the skill.
  const skills = await callServer<{ id: string; name: string }[]>(server, 'GET /api/skills')
  const { id } = skills.find(({ name }) => name === 'maps')!
  await callServer(server, `PUT /api/skills/${id}`, { content: 'South is up.' })
  // Nothing in the window is clicked or reloaded after the request, so the open page has to take
  // up the new text by itself.
  await page.getByText('South is up.').waitFor()
})
