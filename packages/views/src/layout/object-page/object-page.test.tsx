/*
 * Checks in a real browser how an object's page shows, hides and sizes its properties, and how its
 * sections collapse. `show` puts the content into the app's providers and a box of fixed height,
 * which `setPanelWidth` can narrow without touching the window. Layout choices outlive an unmount
 * through `localStorage`, so tests that render twice check what is remembered, and the storage is
 * cleared after each test.
 */
import { afterEach, beforeEach, expect, it } from 'vitest'
import { render } from 'vitest-browser-react'
import { page, userEvent } from 'vitest/browser'
import '@quorvel/ui/styles.css'
import { stillNavigation } from '../../testing/still-navigation.ts'
import { testCache } from '../../testing/test-cache.ts'
import { WindowProviders } from '../../testing/window-providers.tsx'
import { ObjectPage } from './object-page.tsx'
import { ObjectPanelSection, ObjectProperty } from './object-panel.tsx'
import { ObjectSection } from './object-section.tsx'
import { UnloadedObjectPage } from './unloaded-object-page.tsx'

/**
 * One cache serves all renders in these tests, whereas each call of `show` gets a new navigation.
 */
const client = testCache()
const show = (content: React.ReactNode) => (
  <WindowProviders client={client} navigation={stillNavigation()} slug="fen">
    <div data-testid="place" style={{ height: 600 }}>
      {content}
    </div>
  </WindowProviders>
)
/** Narrows the page like the panel to its left. */
const setPanelWidth = (width: number) => {
  const place = page.getByTestId('place').element() as HTMLElement
  place.style.marginLeft = `${width}px`
}
const panel = (
  <ObjectPanelSection title="Properties">
    <ObjectProperty label="Owner">Ana</ObjectProperty>
  </ObjectPanelSection>
)
const skill = { type: 'skill', leaf: 'Release notes', segments: [{ href: '/fen/skills', label: 'Skills' }] }
/**
 * Locators search the page again at each use, so they can be shared by all tests and stay valid
 * after a rerender or a second render.
 */
const toggle = page.getByRole('button', { name: 'Show or hide the properties' })
const owner = page.getByText('Ana')

// Some tests shrink the window, so each one starts again from a width at which the panel fits
// beside the content.
beforeEach(() => page.viewport(1200, 800))
afterEach(() => localStorage.clear())

it('has no toggle without a panel', async () => {
  await render(show(<ObjectPage {...skill}>Body</ObjectPage>))
  await expect.element(page.getByText('Body')).toBeVisible()
  await expect.element(toggle).not.toBeInTheDocument()
})

it('leaves room for the properties while the object loads, but not when there is none', async () => {
  const texts = { notFound: 'No such skill', notFoundDescription: '', backToList: '', loadFailed: '', retry: '' }
  // One flag drives both states: true is loading, false is loaded but missing.
  const unloaded = (isPending: boolean) =>
    show(
      <UnloadedObjectPage
        type="skill"
        segments={skill.segments}
        layoutId="test_layout"
        listHref="/fen/skills"
        isPending={isPending}
        isMissing={!isPending}
        error={null}
        onRetry={() => {}}
        texts={texts}
      />,
    )
  const { rerender } = await render(unloaded(true))
  await expect.element(toggle).toBeVisible()
  await rerender(unloaded(false))
  await expect.element(page.getByRole('heading', { name: 'No such skill' })).toBeVisible()
  await expect.element(toggle).not.toBeInTheDocument()
})

it('shows and hides its properties by button and key, and opens the next page the same way', async () => {
  const content = () =>
    show(
      <ObjectPage {...skill} panel={panel} layoutId="test_layout">
        Body
      </ObjectPage>,
    )
  const first = await render(content())
  await expect.element(toggle).toHaveAttribute('aria-pressed', 'true')
  await toggle.click()
  await expect.element(toggle).toHaveAttribute('aria-pressed', 'false')
  // The hidden panel stays in the document and is made `inert`, so the owner can still be found
  // here.
  await expect.poll(() => owner.element().closest('[inert]')).not.toBeNull()
  // Wait for the write before unmounting, as the second render depends on the stored state.
  await expect.poll(() => localStorage.length).toBeGreaterThan(0)
  await expect.poll(() => owner.element().closest('[data-slot=resizable-panel]')!.clientWidth).toBe(0)
  await first.unmount()

  await render(content())
  await expect.element(toggle).toHaveAttribute('aria-pressed', 'false')
  // The page opened with its panel hidden, so the shortcut has to show it.
  await userEvent.keyboard('{Control>}/{/Control}')
  await expect.element(toggle).toHaveAttribute('aria-pressed', 'true')
})

// The second case keeps the window at 1200 px and takes 600 px away with a margin. It fails if the
// page measures the window instead of its own width.
it.each([
  { when: 'in a narrow window', narrow: () => page.viewport(700, 800), widen: () => page.viewport(1200, 800) },
  { when: 'beside a wide panel', narrow: async () => setPanelWidth(600), widen: async () => setPanelWidth(0) },
])('moves its properties into a sheet $when, and keeps the body mounted', async ({ narrow, widen }) => {
  await render(
    show(
      <ObjectPage {...skill} panel={panel} layoutId="test_layout">
        <input aria-label="Draft" />
      </ObjectPage>,
    ),
  )
  const draft = page.getByLabelText('Draft')
  // The input is uncontrolled, so this text exists only in its DOM element and would be lost if
  // the body were mounted again.
  await draft.fill('not saved yet')
  await narrow()
  // A narrow page renders the properties only inside the sheet, which starts closed.
  await expect.element(owner).not.toBeInTheDocument()
  await toggle.click()
  await expect.element(page.getByRole('dialog', { name: 'Properties' })).toHaveTextContent('Ana')
  // Widening while the sheet is open must close it and bring the panel back beside the content.
  await widen()
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument()
  await expect.element(owner).toBeVisible()
  await expect.element(draft).toHaveValue('not saved yet')
})

it('opens its properties at their own width in a smaller window, unless someone has resized them', async () => {
  const content = () =>
    show(
      <ObjectPage {...skill} panel={panel} layoutId="test_layout">
        Body
      </ObjectPage>,
    )
  const width = () => owner.element().closest('[data-slot=resizable-panel]')!.clientWidth
  const first = await render(content())
  await expect.poll(width).toBe(300)
  await first.unmount()

  // If the untouched width were kept as a share of the window, 300 of 1200 px would become 225 of
  // 900 px. The panel must still open at 300.
  await page.viewport(900, 800)
  const second = await render(content())
  await expect.poll(width).toBe(300)
  // The panel is to the right of the separator, so moving the separator left widens it.
  page.getByRole('separator').element().focus()
  await userEvent.keyboard('{ArrowLeft}')
  await expect.poll(width).toBeGreaterThan(300)
  const chosen = width()
  await second.unmount()

  await render(content())
  await expect.poll(width).toBe(chosen)
})

it('keeps the content of a collapsed section mounted but out of reach', async () => {
  await render(
    show(
      <>
        <ObjectSection title="Runs" count={0} collapsible action={<button>Add</button>}>
          <input aria-label="Search" defaultValue="ferry" />
        </ObjectSection>
        <ObjectSection title="Files" count={null}>
          None
        </ObjectSection>
      </>,
    ),
  )
  // The text shows that a count of 0 is rendered, while the null count below leaves nothing
  // between title and content.
  await expect.element(page.getByRole('region', { name: 'Runs' })).toHaveTextContent('Runs0Add')
  await expect.element(page.getByRole('region', { name: 'Files' })).toHaveTextContent('FilesNone')
  const search = page.getByLabelText('Search')
  // Differs from the default value 'ferry', which would return if collapsing unmounted the input.
  await search.fill('kept')
  await page.getByRole('button', { name: 'Runs' }).click()
  await expect.element(search).not.toBeVisible()
  // Unlike the content, the action is removed from the document while the section is collapsed.
  await expect.element(page.getByRole('button', { name: 'Add' })).not.toBeInTheDocument()
  await page.getByRole('button', { name: 'Runs' }).click()
  await expect.element(search).toBeVisible()
  await expect.element(search).toHaveValue('kept')
})
