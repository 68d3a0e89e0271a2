import '@quorvel/ui/styles.css'
import { configStore } from '@quorvel/core/config/config-store.ts'
import { afterEach, expect, it, vi } from 'vitest'
import { page } from 'vitest/browser'
import { show } from '../../issues/pickers/pickers.test-support.tsx'
import { DocsGate } from './docs-gate.tsx'
import { DocsHomePageContent } from './docs-home-page-content.tsx'

afterEach(() => configStore.getState().setFeatureFlags({}))

const folder = (id: string, parentId: string | null) => ({ id, title: id, parentId })
const doc = (id: string, folderId: string | null, title = id) => ({ id, title, folderId, revision: 1 })
const tree = {
  folders: [folder('Engineering', null), folder('On call', 'Engineering')],
  docs: [doc('Sync', 'Engineering'), doc('draft', 'Engineering', ''), doc('Welcome', null)],
}

it.each([
  { level: 'the top level', folderId: null, listed: ['Engineering', 'Welcome'] },
  { level: 'a folder', folderId: 'Engineering', listed: ['On call', 'Sync', 'Untitled'] },
])('lists the contents of $level, folders first', async ({ folderId, listed }) => {
  await show(<DocsHomePageContent folderId={folderId} />, { server: { listDocTree: async () => tree } })
  const names = () =>
    page
      .getByRole('link')
      .elements()
      .map(({ textContent }) => textContent)
  await expect.poll(names).toEqual(listed)
})

it('requests nothing from a server without documents, until they are switched on', async () => {
  const listDocTree = vi.fn(async () => tree)
  await show(
    <DocsGate>
      <DocsHomePageContent />
    </DocsGate>,
    { server: { listDocTree } },
  )
  await expect.element(page.getByText('Documents are turned off')).toBeVisible()
  expect(listDocTree).not.toHaveBeenCalled()
  configStore.getState().setFeatureFlags({ docs_v1: true })
  await expect.element(page.getByRole('link', { name: 'Welcome' })).toBeVisible()
})
