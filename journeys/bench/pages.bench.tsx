/*
 * Measures the issue views, the pickers, the editor and other long lists at large sizes. The tests
 * take raw values from the imported measure functions, turn them into medians or percentages, and
 * hand them to `figure` with a label and a unit. Slow frames are reported as the share beyond that
 * of an empty page, so that the browser's own hiccups don't count against a view. `frameFigures`
 * does this for views that return several movements, while the other tests subtract the two shares
 * themselves.
 */
import '@quorvel/ui/styles.css'
import { measureActors } from '@quorvel/views/actors/actors.bench.tsx'
import { measureCards } from '@quorvel/views/issues/card/cards.bench.tsx'
import { measureBoard, measureBoardKeys } from '@quorvel/views/issues/board/board.bench.tsx'
import { measureDrag } from '@quorvel/views/issues/drag/drag.bench.tsx'
import { measureGantt } from '@quorvel/views/issues/gantt/gantt.bench.tsx'
import { measureList } from '@quorvel/views/issues/list/list.bench.tsx'
import { measurePickers } from '@quorvel/views/issues/pickers/pickers.bench.tsx'
import { measureSwimLanes } from '@quorvel/views/issues/swimlane/swimlane.bench.tsx'
import { measureTable, measureTableWalk } from '@quorvel/views/issues/table/table.bench.tsx'
import { measureCursor } from '@quorvel/views/issues/surface/cursor/cursor.bench.tsx'
import { measureTimeline } from '@quorvel/views/issues/timeline/timeline.bench.tsx'
import { measureMentions } from '@quorvel/views/editor/extensions/mention/mentions.bench.tsx'
import { measurePlainField, measureTyping } from '@quorvel/views/editor/typing.bench.tsx'
import { measureCollectionList } from '@quorvel/views/layout/collection-list/collection-list.bench.tsx'
import { framesOf, type Frames } from '@quorvel/views/testing/frames.ts'
import { it } from 'vitest'
import { figure, median } from './figure.ts'

/** Two lines for each movement. */
function frameFigures(what: string, movements: Record<string, Frames>, emptyPage: Frames) {
  // The keys of `movements` end the label, so they have to read well after "frames over 20 ms", as
  // in "with a key held".
  for (const [during, { slow, percentile95 }] of Object.entries(movements)) {
    // The shares are fractions of 1: with 0.07 slow frames here and 0.03 on the empty page, the
    // figure is (0.07 - 0.03) * 100 = 4 %. It is negative if the empty page happened to have more
    // slow frames.
    figure(`${what}: frames over 20 ms ${during}`, (slow - emptyPage.slow) * 100, '%', 5)
    // Unlike the share above, this value is reported as measured, without subtracting anything for
    // the empty page.
    figure(`${what}: 95th percentile ${during}`, percentile95, 'ms', 20)
  }
}

it('scrolls long lists', async () => {
  // Both shares come from the same call, so the view and the empty page are compared under similar
  // conditions.
  const { slowFrames, slowFramesOfEmptyPage, arrowKey, selectRange } = await measureCollectionList()
  figure('Collection of 50,000 rows: frames over 20 ms', (slowFrames - slowFramesOfEmptyPage) * 100, '%', 5)
  figure('Collection of 50,000 rows: arrow key', arrowKey.median, 'ms', 5)
  figure('Collection of 50,000 rows: 10,000 rows selected', selectRange, 'ms', 50)
})

it('shows who is there and what they do', async () => {
  const { slowFrames, slowFramesOfEmptyPage, startShown, draw } = await measureActors()
  figure('1,000 agents that start and stop: frames over 20 ms', (slowFrames - slowFramesOfEmptyPage) * 100, '%', 5)
  figure('1,000 avatars with dot, link and card: drawn', draw, 'ms', 150)
  figure('1,000 avatars: a machine goes offline', startShown, 'ms', 50)
})

it('chooses among thousands', { timeout: 60_000 }, async () => {
  // The same pickers with 20 entries are the baseline. It is measured before the large run, and
  // its result is looked up by the picker's name, so both runs must return the same names.
  const few = await measurePickers(20)
  for (const [what, { opens, keys, toEnd }] of Object.entries(await measurePickers(5000))) {
    // Shows what the number of entries costs, apart from the fixed cost of opening: medians of 42
    // ms with 5,000 entries and 35 ms with 20 give 7 ms. `Object.entries` widens the names to
    // `string`, hence the cast.
    const more = median(opens) - median(few[what as keyof typeof few].opens)
    figure(`5,000 ${what} to choose from: opened`, median(opens), 'ms', 50)
    figure(`5,000 ${what} to choose from: opened later than 20`, more, 'ms', 10)
    figure(`5,000 ${what} to choose from: key to matches`, median(keys), 'ms', 50)
    figure(`5,000 ${what} to choose from: up to the last one`, toEnd, 'ms', 50)
  }
})

it('mentions one of thousands', async () => {
  const { opens, keys } = await measureMentions(5000)
  figure('5,000 people to mention: "@" to menu', median(opens), 'ms', 50)
  figure('5,000 people to mention: key to matches', median(keys), 'ms', 50)
})

it('draws cards, and again only what has changed', async () => {
  await measureCards() // the first time, code is still being compiled
  // Only the values of this second run are reported.
  const { draw, change, step } = await measureCards()
  figure('5,000 cards, all drawn at once: drawn', draw, 'ms')
  figure('5,000 cards, all drawn at once: one issue changes', change, 'ms', 100)
  figure('5,000 cards, all drawn at once: cursor to the next one', step, 'ms', 100)
})

it('carries a card over a board', async () => {
  const { start, slowFrames, slowFramesOfEmptyPage } = await measureDrag()
  figure('5,000 cards in 200 columns: a card is lifted', start, 'ms', 50)
  figure(
    '5,000 cards in 200 columns: frames over 20 ms while carried',
    (slowFrames - slowFramesOfEmptyPage) * 100,
    '%',
    5,
  )
})

it('lists issues', { timeout: 60_000 }, async () => {
  const { mount, pickers, event, dragStart, slowFrames } = await measureList()
  figure('List of 50,000 issues: drawn', mount, 'ms', 300)
  figure('List of 50,000 issues: a change by somebody else', event, 'ms', 50)
  figure('List of 50,000 issues: a row is lifted', dragStart, 'ms', 50)
  for (const [what, time] of Object.entries(pickers)) figure(`List of issues: picker of the ${what}`, time, 'ms', 50)
  // Gives the two shares the words that complete their label. Both are compared with the one empty
  // page that `measureList` returns beside them.
  for (const [pace, slow] of Object.entries({
    'while scrolled': slowFrames.scrolling,
    'to its end': slowFrames.toTheEnd,
  }))
    figure(`List of 50,000 issues: frames over 20 ms ${pace}`, (slow - slowFrames.emptyPage) * 100, '%', 5)
})

it('shows issues in a table', async () => {
  const { mount, firstPages, lastPages, emptyPage, frames } = await measureTable()
  const what = 'Table of 50,000 issues'
  figure(`${what}: drawn`, mount, 'ms', 300)
  // Pages that join early and late are reported apart, because a cost that grows with the rows
  // already present shows only in the late ones.
  figure(`${what}: one of the first pages joins`, median(firstPages), 'ms', 16)
  figure(`${what}: one of the last pages joins`, median(lastPages), 'ms', 16)
  frameFigures(what, frames, emptyPage)
})

it('walks through a table by keyboard', async () => {
  // `measureTableWalk` returns no values of an empty page, so they are taken here, before the
  // table is measured.
  const emptyPage = await framesOf(300)
  const { frames, waits } = await measureTableWalk()
  // There is a single movement, so it is wrapped in a record whose key becomes the end of the
  // label.
  frameFigures('4,000 table rows', { 'with a key held': frames }, emptyPage)
  // This is a count of steps and not a time, so the unit stays empty.
  figure('4,000 table rows: steps that wait for the server', waits, '', 0)
})

it('walks through issues by keyboard', async () => {
  const { steps, slowFrames, slowFramesOfEmptyPage } = await measureCursor()
  figure('List of 50,000 issues: arrow key', median(steps), 'ms', 5)
  figure('List of 50,000 issues: frames over 20 ms with it held', (slowFrames - slowFramesOfEmptyPage) * 100, '%', 5)
})

it('writes in texts of any length', { timeout: 120_000 }, async () => {
  // The result of this call is dropped, so that the first keys ever typed don't end up in the
  // median of the next line.
  await measurePlainField(10)
  figure("The browser's own text field: key to paint", median(await measurePlainField()), 'ms')
  // These keys are no integers, so the object keeps their order, and the texts are measured from
  // the smallest to the largest.
  for (const [name, size] of Object.entries({ '10 KB': 1e4, '100 KB': 1e5, '1 MB': 1e6 })) {
    // One after the other, or they would slow each other.
    const { open, keys, newLines } = await measureTyping(size)
    figure(`Text of ${name}: opened`, open, 'ms')
    figure(`Text of ${name}: key to paint`, median(keys), 'ms', 20)
    figure(`Text of ${name}: new line to paint`, median(newLines), 'ms', 20)
    // Sorts the times from slow to fast and skips the slowest twentieth: of 100 keys, index 5 is
    // the sixth slowest. The number of keys must be a multiple of 20, or the index is a fraction
    // and finds nothing.
    figure(`Text of ${name}: key to paint, slowest of 20`, keys.toSorted((a, b) => b - a)[keys.length / 20]!, 'ms')
  }
})

it('shows a board of 200 columns', async () => {
  const { mount, change, lifted, emptyPage, frames } = await measureBoard()
  const what = '50,000 issues in 200 columns'
  figure(`${what}: shown`, mount, 'ms', 300)
  figure(`${what}: somebody changes one`, change, 'ms', 50)
  figure(`${what}: a card is lifted`, lifted, 'ms', 50)
  // The keys are measured in a run of their own, after the figures of the first run have been
  // handed over.
  const { steps, held } = await measureBoardKeys()
  figure(`${what}: arrow down`, median(steps.down), 'ms', 16)
  // Reported apart from arrow down, because a step to the right enters another column.
  figure(`${what}: arrow right, to a new column`, median(steps.right), 'ms', 50)
  // Adds the held key to the movements of the first run, so it is compared with that run's empty
  // page as well. An entry of the same name in `frames` would be replaced.
  frameFigures(what, { ...frames, 'with a key held': held }, emptyPage)
})

it('shows 200 swimlanes', async () => {
  const { mount, change, lifted, emptyPage, frames } = await measureSwimLanes()
  const what = '50,000 issues in 200 lanes'
  figure(`${what}: shown`, mount, 'ms', 300)
  figure(`${what}: somebody changes one`, change, 'ms', 50)
  figure(`${what}: a card is lifted`, lifted, 'ms', 50)
  frameFigures(what, frames, emptyPage)
})

it('shows issues in time', async () => {
  // The empty page and the movements come from one call, as `frameFigures` needs both to work out
  // the shares.
  const { mount, change, emptyPage, frames } = await measureGantt()
  const what = 'Gantt of 50,000 issues'
  figure(`${what}: shown`, mount, 'ms', 300)
  figure(`${what}: somebody changes one`, change, 'ms', 50)
  frameFigures(what, frames, emptyPage)
})

it('reads a long timeline', async () => {
  const { open, slowFrames, slowFramesOfEmptyPage } = await measureTimeline()
  // Opening is reported once per run, as a single value and not as a median.
  figure('Timeline of 1,000 comments: opened', open, 'ms')
  figure('Timeline of 1,000 comments: frames over 20 ms', (slowFrames - slowFramesOfEmptyPage) * 100, '%', 5)
})
