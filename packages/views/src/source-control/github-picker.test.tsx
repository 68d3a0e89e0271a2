import '@quorvel/ui/styles.css'
import type { GitHubRepository } from '@quorvel/core/api/endpoints/source-control.ts'
import { useFakeApi } from '@quorvel/core/issues/testing/fake-api.ts'
import { expect, it, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { openFen } from '../settings/settings.test-support.tsx'
import { GitHubPicker } from './github-picker.tsx'

it('imports all selected repositories, and does not offer those that the workspace already has', async () => {
  const repositories = ['app', 'billing', 'docs', 'site'].map((name) => ({
    id: name,
    full_name: `fen/${name}`,
    clone_url: `https://github.com/fen/${name}.git`,
    archived: name === 'docs',
  }))
  useFakeApi({ listGitHubInstallationRepositories: async () => ({ repositories }) })
  const onImport = vi.fn<(selected: GitHubRepository[]) => void>()
  await render(
    openFen().inWindow(
      <GitHubPicker
        ws="w1"
        repos={[{ url: 'git@github.com:fen/app.git' }]}
        installations={[]}
        installationId="i1"
        preselects={false}
        isSaving={false}
        onClose={() => {}}
        onImport={onImport}
      />,
    ),
  )
  const repository = (name: string) => page.getByRole('checkbox', { name: `fen/${name}` })
  for (const name of ['app', 'docs']) await expect.element(repository(name)).toBeDisabled()
  await repository('billing').click()
  await repository('site').click()
  await page.getByRole('button', { name: 'Add 2 repositories' }).click()
  expect(onImport.mock.calls[0]![0].map(({ id }) => id)).toEqual(['billing', 'site'])
})
