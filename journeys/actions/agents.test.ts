import { describe } from 'vitest'
import type { Agent } from '@quorvel/core/types/agent.ts'
import { callServer } from '../support/call-server.ts'
import { gone, main, open, page, press, server, step, turn } from '../support/steps.ts'

const openFern = async () => {
  const agents = await callServer<Agent[]>(server, 'GET /api/agents')
  await open(`agents/${agents.find(({ name }) => name === 'Fern')!.id}`)
}

describe('an agent’s skills', () => {
  step('removes one', 'DELETE /api/agents/:id/skills/:skillId', async () => {
    await openFern()
    await press('Remove the skill field-notes', main())
    await gone(main().getByText('field-notes'))
  })
  step('turns one off', 'PUT /api/agents/:id/skills/:skillId/enabled', async () => {
    await press('All settings')
    await page.getByRole('tab', { name: 'Skills' }).click()
    await turn('Use the skill plain-words')
  })
})
