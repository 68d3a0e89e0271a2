/*
 * Opens the form for a new agent with many skills to choose from, and times single changes to a
 * long text of instructions. Each change replaces the whole value of the field, as an input event
 * after a key press would report it.
 */
import '@quorvel/ui/styles.css'
import { ManualCreateAgentPage } from '@quorvel/views/agents/create/form/manual-create-agent-page.tsx'
import { show } from '@quorvel/views/issues/pickers/pickers.test-support.tsx'
import { NavigationProvider } from '@quorvel/views/navigation/navigation-context.tsx'
import { makeRuntime } from '@quorvel/views/runtimes/runtimes.test-support.tsx'
import { drawn, rest } from '@quorvel/views/testing/frames.ts'
import { stillNavigation } from '@quorvel/views/testing/still-navigation.ts'
import { it, expect } from 'vitest'
import { page } from 'vitest/browser'
import { figure, median } from './figure.ts'

it('types instructions for a new agent in a workspace of 500 skills', async () => {
  await page.viewport(1280, 800)
  const skills = Array.from({ length: 500 }, (_, index) => ({
    id: `${index}`,
    name: `skill-${index}`,
    description: '',
  }))
  const searchParams = new URLSearchParams({ runtime: 'claude' })
  await show(
    <NavigationProvider value={stillNavigation({ pathname: '/acme/agents/new/manual', searchParams })}>
      <div style={{ height: 780 }}>
        <ManualCreateAgentPage />
      </div>
    </NavigationProvider>,
    { runtimes: [makeRuntime()], server: { listSkills: async () => skills } },
  )
  const field = page.getByRole('textbox', { name: 'Instructions' })
  await expect.element(field).toBeVisible()
  // Gives the form a second to finish its first work, which would otherwise count towards the
  // first keys.
  await rest(1000)
  const area = field.element() as HTMLTextAreaElement
  // React overrides the value property on the element, and would ignore an input event whose text
  // it already knows. The prototype's setter leaves that record untouched.
  const value = Object.getOwnPropertyDescriptor(HTMLTextAreaElement.prototype, 'value')!
  // The sentence has 30 characters with its last space, so 300 of them make 9,000. The loop then
  // sets texts of 9,001 to 9,020 characters, each different from the one before.
  const long = 'Say one thing, and then stop. '.repeat(300)
  const keys: number[] = []
  for (let length = 1; length <= 20; length += 1)
    keys.push(
      await drawn(() => {
        value.set!.call(area, long + 'a'.repeat(length))
        area.dispatchEvent(new Event('input', { bubbles: true }))
      }),
    )
  figure('new agent: a key in 9,000 letters of instructions', median(keys), 'ms', 50)
})
