import '@quorvel/ui/styles.css'
import { ApiError } from '@quorvel/core/api/api-error.ts'
import { SkillSchema } from '@quorvel/core/api/endpoints/skills.ts'
import { setCurrentWorkspace } from '@quorvel/core/platform/workspace-identity.ts'
import type { DiscoveredRoot } from '@quorvel/core/skills/archive/skill-archive.ts'
import { beforeEach, expect, it, vi } from 'vitest'
import { page } from 'vitest/browser'
import { show } from '../../issues/pickers/pickers.test-support.tsx'
import { LocalForm } from './local-form.tsx'

beforeEach(() => page.viewport(800, 800))

const rootNamed = (name: string, error?: DiscoveredRoot['error']): DiscoveredRoot => ({
  id: `${name}/`,
  preview: { name, description: '', fileCount: 2 },
  error,
  prepare: async () => ({
    ok: true,
    file: new File(['x'], `${name}.skill`),
    reconciliationName: name,
    preview: { name, description: '' },
  }),
})
const skillNamed = (name: string) => SkillSchema.parse({ id: name, name, workspace_id: 'acme' })

async function openForm(roots: DiscoveredRoot[], answer: (name: string) => unknown, listed: string[] = []) {
  const importSkillArchive = vi.fn(async (file: File, _policy: string, _options: object) => {
    const name = file.name.replace('.skill', '')
    const refusal = answer(name)
    if (refusal) throw refusal
    return skillNamed(name)
  })
  const onCreated = vi.fn()
  const ignore = () => {}
  await show(
    <LocalForm
      prepared={{ ok: true, roots }}
      isPreparing={false}
      workspace={{ id: 'acme', slug: 'acme' }}
      onCreated={onCreated}
      onCancel={ignore}
      onChooseFolder={ignore}
      onChooseArchive={ignore}
    />,
    { server: { importSkillArchive, listSkills: async () => listed.map(skillNamed) } },
  )
  return { importSkillArchive, onCreated }
}

it('never sends again what may have arrived, until the list says that it has not', async () => {
  const failures: Record<string, unknown> = {
    lost: new ApiError('Busy', 503, 'Busy'),
    there: new TypeError('Failed to fetch'),
    taken: new ApiError('A skill named "taken" already exists in this workspace.', 409, 'Conflict'),
  }
  const roots = [
    ...['fine', 'lost', 'there', 'taken'].map((name) => rootNamed(name)),
    rootNamed('big', 'too_many_files'),
  ]
  const { importSkillArchive } = await openForm(roots, (name) => failures[name], ['there'])
  await expect.element(page.getByRole('checkbox', { name: 'big' })).toHaveAttribute('aria-disabled', 'true')
  await page.getByRole('button', { name: 'Import 4 skills' }).click()
  await expect.element(page.getByText('Imported: 1. Not imported: 3.')).toBeVisible()
  expect(importSkillArchive.mock.calls[0]?.slice(1)).toEqual(['fail', { workspaceSlug: 'acme' }])
  await expect.element(page.getByText(/Rename or delete the existing skill/)).toBeVisible()
  // Only the definite failure can be imported again. The other two skills may already be on the server.
  await expect.element(page.getByRole('button', { name: 'Import 1 skill' })).toBeVisible()

  await page.getByRole('button', { name: 'Check results' }).click()
  await expect.element(page.getByText('The skill was not imported. You can try again.')).toBeVisible()
  delete failures['lost']
  await page.getByRole('checkbox', { name: 'taken' }).click()
  await page.getByRole('button', { name: 'Import 1 skill' }).click()
  await expect.element(page.getByText('Imported: 2. Not imported: 2.')).toBeVisible()
  expect(importSkillArchive.mock.calls.map(([{ name }]) => name).at(-1)).toBe('lost.skill')
})

it('opens a single skill, and sends nothing into another workspace', async () => {
  const { onCreated } = await openForm([rootNamed('fine')], () => undefined)
  await page.getByRole('button', { name: 'Import', exact: true }).click()
  await expect.poll(() => onCreated.mock.calls.length).toBe(1)

  document.body.innerHTML = ''
  await openForm([rootNamed('fine')], () => undefined)
  setCurrentWorkspace('other', 'other')
  await expect.element(page.getByText(/another workspace now/)).toBeVisible()
  await expect.element(page.getByRole('button', { name: 'Import', exact: true })).toBeDisabled()
})
