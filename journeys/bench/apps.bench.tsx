/*
 * Renders the app directory in a browser against stubbed server answers, then times how long it
 * takes to open and to react to a search. The stubs must be in place before the render, because
 * the directory gets its data from them. The search continues on the page that the first half left
 * open. Both times are printed beside a goal, so a slow run is marked and doesn't fail.
 */
import '@quorvel/ui/styles.css'
import { AppsDirectory } from '@quorvel/views/apps/directory/apps-directory.tsx'
import { makeAgent, makeMember, serveDirectory } from '@quorvel/views/actors/actors.test-support.tsx'
import { drawn, rest, threadTimeOf } from '@quorvel/views/testing/frames.ts'
import { signInAs } from '@quorvel/views/testing/sign-in-as.ts'
import { stillNavigation } from '@quorvel/views/testing/still-navigation.ts'
import { testCache } from '@quorvel/views/testing/test-cache.ts'
import { WindowProviders } from '@quorvel/views/testing/window-providers.tsx'
import { expect, it } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { figure, median } from './figure.ts'

it('opens and searches a catalog of 1,500 apps', async () => {
  await page.viewport(1280, 800)
  signInAs('mira')
  const agents = Array.from({ length: 200 }, (_, index) => makeAgent(`agent-${index}`))
  const apps = Array.from({ length: 1500 }, (_, index) => ({
    slug: `app_${index}`,
    name: `App ${index}`,
    logo: '',
    category: `Field ${index % 60}`,
  }))
  // Gives each agent three apps in a row, and starts again after 300. Agent 0 and agent 100 both
  // get app_0 to app_2, so two agents share each of the first 300 apps and the other 1,200 have
  // none.
  const agent_apps = agents.flatMap(({ id }, index) =>
    [0, 1, 2].map((each) => ({
      agent_id: id,
      toolkit_slug: `app_${(index * 3 + each) % 300}`,
      account_scope: 'team',
      level: 'write',
    })),
  )
  Object.assign(serveDirectory({ agents, members: [makeMember('mira', { role: 'owner' })] }), {
    getAppsOverview: async () => ({ team: [], personal: [], agent_apps, can_manage: true, catalog_mode: 'all' }),
    listAppCatalog: async () => ({ apps }),
    listAppRequests: async () => ({ requests: [] }),
  })
  const navigation = stillNavigation({ pathname: '/acme/apps', searchParams: new URLSearchParams('tab=catalog') })
  const start = performance.now()
  await render(
    <WindowProviders client={testCache()} navigation={navigation} slug="acme">
      <div style={{ height: 780 }}>
        <AppsDirectory />
      </div>
    </WindowProviders>,
  )
  // The match has to be exact, because "App 1" is also the beginning of "App 10" and "App 1499".
  await expect.element(page.getByRole('link', { name: 'App 1', exact: true })).toBeVisible()
  figure('Apps: the catalog of 1,500 apps opens', performance.now() - start, 'ms', 1000)

  await page.getByRole('button', { name: 'Search apps' }).click()
  const field = page.getByRole('textbox', { name: 'Search apps' }).element() as HTMLInputElement
  // React replaces the value property on the element itself to remember the last text. The setter
  // of the prototype goes around that, so React sees a difference when the input event arrives and
  // calls the change handler.
  const value = Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')!
  const keys: number[] = []
  for (const text of ['a', 'ap', 'app', 'app 1', 'app 12', 'app 1', 'app', 'ap', 'a', ''])
    keys.push(
      await threadTimeOf(async () => {
        await drawn(() => {
          value.set!.call(field, text)
          field.dispatchEvent(new Event('input', { bubbles: true }))
        })
        await rest(200) // the cards are rendered after the search field
      }),
    )
  figure('Apps: a key of the search among 1,500 apps', median(keys), 'ms', 100)
})
