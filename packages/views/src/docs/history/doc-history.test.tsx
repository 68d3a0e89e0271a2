import '@quorvel/ui/styles.css'
import { Toaster } from '@quorvel/ui/testing/toaster.tsx'
import { ApiError } from '@quorvel/core/api/api-error.ts'
import { docKeys } from '@quorvel/core/docs/doc-data.ts'
import { expect, it, vi } from 'vitest'
import { page } from 'vitest/browser'
import { went } from '../../actors/actors.test-support.tsx'
import { show } from '../../issues/pickers/pickers.test-support.tsx'
import { DocHistoryPageContent } from './doc-history-page-content.tsx'

const version = (number: number, fields: object = {}) => ({
  number,
  title: 'Plan',
  contributors: [],
  authorType: 'member',
  authorId: 'mira',
  updatedAt: '2026-01-02T03:04:05Z',
  ...fields,
})

it('restores an earlier version, also after somebody else has changed the document meanwhile', async () => {
  let revision = 7
  const updateDoc = vi.fn(async (id: string, { baseRevision }: { baseRevision: number }) => {
    if (baseRevision !== revision) throw new ApiError('This document has changed meanwhile.', 409, 'Conflict')
    return { id, title: 'Plan', content: 'Old', revision: revision + 1, versionCount: 3 }
  })
  await show(
    <>
      <DocHistoryPageContent docId="d" />
      <Toaster />
    </>,
    {
      server: {
        getDoc: async (id: string) => ({ id, title: 'Plan', content: 'New', revision, versionCount: 2 }),
        listDocVersions: async () => [
          version(2, {
            contributors: [
              { type: 'member', id: 'mira' },
              { type: 'agent', id: 'atlas' },
            ],
          }),
          version(1, { docThreadId: 't 1', docThreadQuote: 'the ferry' }),
        ],
        getDocVersion: async (_id: string, number: number) =>
          version(number, { content: number === 1 ? 'Old' : 'New', ...(number === 1 && { docThreadId: 't 1' }) }),
        updateDoc,
      },
    },
  )
  const restore = page.getByRole('button', { name: 'Restore' })
  await expect.element(page.getByRole('button', { name: /Version 2.*Current.*Mira Halvorsen, Atlas/ })).toBeVisible()
  await expect.element(restore).toBeDisabled()

  await page.getByRole('button', { name: /Version 1.*From a discussion: the ferry/ }).click()
  await expect.element(page.getByText('Old', { exact: true })).toBeVisible()
  await expect
    .element(page.getByRole('link', { name: 'From a discussion' }))
    .toHaveAttribute('href', 'https://team.example/acme/docs/d?thread=t%201')
  revision = 8
  await restore.click()
  await expect.element(page.getByText('This document has changed meanwhile.')).toBeVisible()
  await vi.waitFor(async () => {
    await restore.click()
    expect(went.mock.lastCall).toEqual(['push', '/acme/docs/d'])
  })
  expect(updateDoc.mock.lastCall).toEqual(['d', { baseRevision: 8, action: 'restore', actionRef: 1 }])
})

it('keeps an open version on the page when refetching it fails', async () => {
  const getDocVersion = vi.fn(async (_id: string, number: number) => version(number, { content: `Text ${number}` }))
  const listDocVersions = vi.fn(async () => [version(2), version(1)])
  const getDoc = async (id: string) => ({ id, title: 'Plan', content: 'New', revision: 7, versionCount: 2 })
  const { client } = await show(<DocHistoryPageContent docId="d" />, {
    server: { getDoc, listDocVersions, getDocVersion },
  })
  await page.getByRole('button', { name: /Version 1/ }).click()
  await expect.element(page.getByText('Text 1')).toBeVisible()
  getDocVersion.mockRejectedValue(new Error('away'))
  await client.refetchQueries({ queryKey: docKeys.version('acme', 'd', 1) })
  await expect.element(page.getByText('Text 1')).toBeVisible()
  await expect.element(page.getByRole('button', { name: 'Restore' })).toBeEnabled()
})

it('renders only the visible rows of a thousand versions', async () => {
  const getDoc = async (id: string) => ({ id, title: 'Plan', content: 'New', revision: 7, versionCount: 1000 })
  await show(
    <div className="h-screen">
      <DocHistoryPageContent docId="d" />
    </div>,
    {
      server: {
        getDoc,
        listDocVersions: async () => Array.from({ length: 1000 }, (_, index) => version(1000 - index)),
        getDocVersion: async (_id: string, number: number) => version(number, { content: `Text ${number}` }),
      },
    },
  )
  await expect.element(page.getByText('Text 1000')).toBeVisible()
  const rows = page.getByRole('button', { name: /^Version/ })
  await rows.nth(3).click()
  await expect.element(page.getByText('Text 997')).toBeVisible()
  expect(rows.elements().length).toBeLessThan(60)
})
