/*
 * Takes pictures of the swimlane view in a browser, for three combinations of colour mode,
 * grouping and page size. It expects nothing of them, so it fails only when a step throws.
 */
import '../../../../../../apps/desktop/src/renderer/src/app.css'
import { applyColourMode } from '@quorvel/ui/colour-mode.tsx'
import { it } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { FixtureSurface } from '../../testing/fixture-surface.tsx'
import { createFixture } from '../../testing/fixture.ts'
import { SwimLaneView } from './swimlane-view.tsx'

it('pictures', async () => {
  await page.viewport(1440, 900)
  // Mode and grouping make up the picture's name, so a pair used twice would overwrite its first
  // picture.
  for (const [mode, swimlaneGrouping, pageSize] of [['light', 'assignee', undefined], ['dark', 'parent', 50], ['light', 'project', 50]] as const) {
    applyColourMode(mode)
    const fixture = createFixture({ count: 300, pageSize, view: { viewMode: 'swimlane', swimlaneGrouping } })
    const screen = await render(<div data-testid="all" style={{ height: 900, width: 1440 }} className="bg-page-canvas text-foreground text-body"><FixtureSurface fixture={fixture} view={SwimLaneView} /></div>)
    // A fixed wait, as nothing on the page is polled to tell when it is ready.
    await new Promise((r) => setTimeout(r, 700))
    await page.screenshot({ path: `/tmp/w/lanes-${mode}-${swimlaneGrouping}.png` })
    await screen.unmount()
  }
})
