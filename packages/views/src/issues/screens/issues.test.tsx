import { onIssueUpdated } from '@quorvel/core/issues/realtime/appliers.ts'
import { makeIssue, useFakeApi } from '@quorvel/core/issues/testing/fake-api.ts'
import { setCurrentWorkspace } from '@quorvel/core/platform/workspace-identity.ts'
import { render } from 'vitest-browser-react'
import { page } from 'vitest/browser'
import { expect, it } from 'vitest'
import { InWindow, testCache } from '../../actors/actors.test-support.tsx'
import IssuesScreen from './issues.tsx'

it('shows at once that somebody has finished an issue', async () => {
  setCurrentWorkspace('acme', 'acme')
  useFakeApi({ listIssues: async () => ({ issues: [makeIssue({ id: 'a', revision: 1 })], total: 1 }) })
  const client = testCache()
  await render(
    <InWindow client={client}>
      <IssuesScreen />
    </InWindow>,
  )
  const list = page.getByLabelText('All issues')
  await expect.element(list).toHaveTextContent('To do')
  onIssueUpdated(client, 'acme', { id: 'a', status: 'done', revision: 2 }, { statusChanged: true })
  await expect.element(list).toHaveTextContent('Done')
})
