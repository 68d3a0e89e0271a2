/*
 * Renders the intro and the carousel in a real browser with the real stylesheet, because the first
 * test measures positions that come from container queries. The other tests drive the carousel by
 * mouse and keyboard and read back which headings are accessible. Each test goes through `show`,
 * which supplies the context that the components read.
 */
import '@quorvel/ui/styles.css'
import { Bot } from 'lucide-react'
import { beforeEach, expect, it } from 'vitest'
import { render } from 'vitest-browser-react'
import { page, userEvent } from 'vitest/browser'
import { stillNavigation } from '../../testing/still-navigation.ts'
import { testCache } from '../../testing/test-cache.ts'
import { WindowProviders } from '../../testing/window-providers.tsx'
import { FeatureIntroCarousel } from './feature-intro-carousel.tsx'
import { FeatureIntro } from './feature-intro.tsx'

const client = testCache()
/**
 * `FeatureIntro` builds its documentation link with the navigation actions from context, so it
 * can't be rendered without these providers.
 */
const show = (content: React.ReactNode) =>
  render(
    <WindowProviders client={client} navigation={stillNavigation()} slug="fen">
      {content}
    </WindowProviders>,
  )
/**
 * The titles double as ids, which must differ because the carousel uses them as keys.
 */
const slides = ['One', 'Two', 'Three'].map((title) => ({ id: title, title, description: '', art: null }))

// Leaves room for the widest case: 58rem is 928px at a root font size of 16px. Only the
// container's width then differs between the cases.
beforeEach(() => page.viewport(1400, 900))

it.each([
  { width: 40, card: false, wide: false },
  { width: 50, card: true, wide: false },
  { width: 58, card: true, wide: true },
])('puts the aside beside the text by its own width of $width rem', async ({ width, ...expected }) => {
  for (const aside of ['card', 'wide'] as const) {
    const screen = await show(
      <div style={{ width: `${width}rem`, height: 600 }}>
        <FeatureIntro
          icon={Bot}
          label="Agents"
          title="Meet your agents"
          description="They work."
          action={<button>New agent</button>}
          docs="agents"
          columns={['Name']}
          aside={aside}
        >
          <div>Aside</div>
        </FeatureIntro>
      </div>,
    )
    // The heading's parent is the text column. Side by side, the aside starts beyond its right
    // edge; stacked, both start at the same left edge and the comparison is false.
    const text = page.getByRole('heading').element().parentElement!.getBoundingClientRect()
    expect(page.getByText('Aside').element().getBoundingClientRect().left >= text.right).toBe(expected[aside])
    await expect
      .element(page.getByRole('link', { name: 'Read the documentation' }))
      .toHaveAttribute('href', 'https://team.example/docs/agents')
    // The queries search the whole page, so a leftover intro would give the next pass two
    // headings.
    await screen.unmount()
  }
})

it('pages through slides by keyboard, and only the current one can be reached', async () => {
  await show(<FeatureIntroCarousel label="Agents" slides={slides} />)
  // Role queries skip `aria-hidden` content, so this returns the titles of the accessible slides
  // only.
  const shown = () =>
    page
      .getByRole('heading')
      .all()
      .map((heading) => heading.element().textContent)
  await page.getByRole('button', { name: 'Next slide' }).click()
  expect(shown()).toEqual(['Two'])
  // The click left the focus on the "next" button, so the keys reach the carousel. The first press
  // goes from the second to the last slide, and the second press has no effect there.
  await userEvent.keyboard('{ArrowRight}{ArrowRight}')
  expect(shown()).toEqual(['Three'])
  // The "next" button is disabled now, but must keep the focus.
  await userEvent.keyboard('{ArrowLeft}')
  expect(shown()).toEqual(['Two'])
  await page.getByRole('button', { name: 'Go to slide 1' }).click()
  expect(shown()).toEqual(['One'])
})

it('has no controls with one slide', async () => {
  await show(<FeatureIntroCarousel label="Agents" slides={slides.slice(0, 1)} />)
  await expect.element(page.getByRole('heading', { name: 'One' })).toBeVisible()
  await expect.element(page.getByRole('button')).not.toBeInTheDocument()
})
