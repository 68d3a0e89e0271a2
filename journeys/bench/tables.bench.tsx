/*
 * Measures large tables in the browser: a CSV preview that is shown and then sorted, and a rich
 * table within a text. `show` mounts a component in a box of its own and starts the clock, and
 * `untilPainted` stops it after the paint. Each test calls `end` when it is done, so that its
 * table doesn't burden the next one.
 */
import { I18nProvider } from '@quorvel/core/i18n/i18n-provider.tsx'
import english from '@quorvel/core/locales/en.ts'
import '@quorvel/ui/styles.css'
import { RichTable } from '@quorvel/views/rich-content/table/rich-table.tsx'
import { TablePreview } from '@quorvel/views/rich-content/table/table-preview.tsx'
import { frame } from '@quorvel/views/testing/frames.ts'
import type { ReactNode } from 'react'
import { flushSync } from 'react-dom'
import { createRoot } from 'react-dom/client'
import { expect, it } from 'vitest'
import { figure } from './figure.ts'

const texts = { en: english }

/** Measures the milliseconds from the call to the paint of its result. */
async function untilPainted(act: () => void): Promise<number> {
  const begun = performance.now()
  // Makes React render within this call. Otherwise it could put the work off until after the frame
  // that is awaited next.
  flushSync(act)
  await frame()
  // A timer set in a frame runs after that frame, so the time includes layout and paint.
  await new Promise((resolve) => setTimeout(resolve))
  return performance.now() - begun
}

/**
 * `shown` is already being measured when this returns, so callers should await it before they do
 * anything else.
 */
function show(children: ReactNode) {
  const place = document.body.appendChild(document.createElement('div'))
  place.className = 'written-content h-[600px] w-[900px]'
  const root = createRoot(place)
  return {
    place,
    shown: untilPainted(() =>
      root.render(
        <I18nProvider locale="en" resources={texts}>
          {children}
        </I18nProvider>,
      ),
    ),
    // Unmounts before the box is removed, so that React cleans up while its nodes are still in the
    // document.
    end: () => {
      root.unmount()
      place.remove()
    },
  }
}

it('shows and sorts a file of 50,000 rows', { timeout: 60_000 }, async () => {
  // 7919 shares no factor with 50,000, so the names are all different but out of order, while
  // prices repeat. Row 7 is `7,Name 5433,217.5,"Town, 7",,x`, with a quoted comma and an empty
  // field for the parser.
  const rows = Array.from(
    { length: 50_000 },
    (_, row) => `${row},Name ${(row * 7919) % 50_000},${(row * 31) % 977}.5,"Town, ${row % 400}",,x`,
  )
  const text = `Id,Name,Price,Town,Note,Mark\n${rows.join('\n')}`
  const { place, shown, end } = show(<TablePreview text={text} />)
  figure('file of 50,000 rows: shown', await shown, 'ms', 1500)
  for (const title of ['Name', 'Price']) {
    const head = [...place.querySelectorAll<HTMLElement>('th button')].find(({ textContent }) => textContent === title)
    figure(`file of 50,000 rows: sorted by ${title}`, await untilPainted(() => head!.click()), 'ms', 1500)
  }
  // Shows that the clicks did sort, and that the times above aren't those of clicks without
  // effect.
  expect(place.querySelector('[aria-sort]')).not.toBeNull()
  end()
})

it('shows a table of 60,000 cells within a text', { timeout: 60_000 }, async () => {
  const columns = Array.from({ length: 200 }, (_, column) => column)
  // The head is filled, but in the body only the first cell of a row has text, so 199 of 200 cells
  // are empty.
  const row = (key: number, Cell: 'td' | 'th') => (
    <tr key={key}>
      {columns.map((column) => (
        <Cell key={column}>{column === 0 || Cell === 'th' ? 'a' : ''}</Cell>
      ))}
    </tr>
  )
  const table = (
    <RichTable>
      <thead>{row(0, 'th')}</thead>
      <tbody>{Array.from({ length: 300 }, (_, at) => row(at, 'td'))}</tbody>
    </RichTable>
  )
  // The elements were created above, so the time covers only rendering and painting them.
  const { shown, end } = show(table)
  figure('table of 60,000 cells within a text: shown', await shown, 'ms', 1000)
  end()
})
