/*
 * Builds one issue and one comment that together show many kinds of formatting and file types.
 * Most files are generated in memory: an image, a sound and a PDF by the functions at the top, and
 * texts by the constants below them; only the video is read from disk. `addExhibition` stores
 * files before the issue or comment that refers to them, because both need the ids. It sets the
 * store's clock for each write, so that the files, the issue and the comment get dates in that
 * order.
 */
import { readFileSync } from 'node:fs'
import { insertFile, stableAddress } from '../../files/files.ts'
import { encodePng } from '../../files/png.ts'
import { createComment } from '../../issues/edit-comments.ts'
import { createIssue } from '../../issues/edit.ts'
import type { Cast } from './cast.ts'

const hour = 3_600_000

/** Draws a heat map by weekday and hour. It is large enough that the server creates a smaller version. */
function drawHeatMap(): Buffer {
  // One column for each hour and one row for each weekday, with cells of 60 pixels, which makes
  // 1440 by 420.
  const [columns, rows, cell] = [24, 7, 60]
  const [width, height] = [columns * cell, rows * cell]
  // Four bytes for each pixel: red, green, blue and opacity.
  const pixels = new Uint8Array(width * height * 4)
  for (let y = 0; y < height; y++)
    for (let x = 0; x < width; x++) {
      const [time, day] = [Math.floor(x / cell), Math.floor(y / cell)]
      // Two bell curves with their peaks at 8 and 17 o'clock. Each reaches 1 at its peak, and they
      // hardly overlap, so the sum stays close to 1 at most.
      const rush = Math.exp(-((time - 8) ** 2) / 6) + Math.exp(-((time - 17) ** 2) / 8)
      // Rows 5 and 6 get a quarter of the rush. The others fade slowly, from the full value in row
      // 0 to two thirds in row 4.
      const load = day > 4 ? rush / 4 : rush * (1 - day / 12)
      // The first three pixels of a cell, at its left and top, stay white and form the grid.
      const isGap = x % cell < 3 || y % cell < 3
      // A load of 0 gives the pale 232, 240, 248 and a load of 1 the dark 42, 100, 178, so the
      // values stay within a byte.
      pixels.set(
        isGap ? [255, 255, 255, 255] : [232 - load * 190, 240 - load * 140, 248 - load * 70, 255],
        (y * width + x) * 4,
      )
    }
  return encodePng({ width, height, pixels })
}

/** Generates a two-second sound. */
function playHorn(): Buffer {
  const rate = 8000
  // One byte for each sample, so 16,000 bytes are two seconds.
  const samples = Buffer.alloc(rate * 2)
  for (let at = 0; at < samples.length; at++) {
    // The pitch changes every half second: low, high, low, high.
    const pitch = at % rate < rate / 2 ? 392 : 523
    // Falls from 1 towards 0 within each half second, so that every note is struck anew.
    const fade = 1 - (at % (rate / 2)) / (rate / 2)
    // Samples of 8 bits are unsigned in WAV, with silence at 128. The swing of 70 keeps them
    // between 58 and 198.
    samples[at] = 128 + Math.round(70 * fade * Math.sin((2 * Math.PI * pitch * at) / rate))
  }
  const head = Buffer.alloc(44)
  head.write('RIFF', 0)
  // Size of everything after these first 8 bytes: the other 36 bytes of the header and the
  // samples.
  head.writeUInt32LE(36 + samples.length, 4)
  head.write('WAVEfmt ', 8)
  head.writeUInt32LE(16, 16)
  head.writeUInt16LE(1, 20) // PCM
  head.writeUInt16LE(1, 22) // mono
  head.writeUInt32LE(rate, 24)
  // Bytes per second. It equals the sample rate only because a sample is one byte and there is one
  // channel; the next two fields, 1 byte per frame and 8 bits, have to agree with it.
  head.writeUInt32LE(rate, 28)
  head.writeUInt16LE(1, 32)
  head.writeUInt16LE(8, 34)
  head.write('data', 36)
  head.writeUInt32LE(samples.length, 40)
  return Buffer.concat([head, samples])
}

/** Generates a PDF page with a few lines of text. */
function printPage(lines: readonly string[]): Buffer {
  // Starts near the top left of the page and moves down 26 points after each line. The lines go
  // into the PDF strings as they are, so they must not contain backslashes or unpaired
  // parentheses. They should be ASCII, because lengths and offsets below count characters, not
  // bytes.
  const text = `BT /F1 18 Tf 60 770 Td 26 TL ${lines.map((line) => `(${line}) Tj T*`).join(' ')} ET`
  // The position decides the object number: the first is 1, and references such as `2 0 R` rely on
  // this order.
  const objects = [
    '<< /Type /Catalog /Pages 2 0 R >>',
    '<< /Type /Pages /Kids [3 0 R] /Count 1 >>',
    '<< /Type /Page /Parent 2 0 R /MediaBox [0 0 595 842] /Contents 4 0 R /Resources << /Font << /F1 5 0 R >> >> >>',
    `<< /Length ${text.length} >>\nstream\n${text}\nendstream`,
    '<< /Type /Font /Subtype /Type1 /BaseFont /Helvetica >>',
  ]
  let file = '%PDF-1.4\n'
  // Notes where each object begins before appending it. The first starts right after the 9
  // characters of the header, which gives 0000000009.
  const offsets = objects.map((object, index) => {
    const offset = file.length
    file += `${index + 1} 0 obj\n${object}\nendobj\n`
    return String(offset).padStart(10, '0')
  })
  // Every entry has to be exactly 20 bytes long, so the space before the line break matters.
  const table = offsets.map((offset) => `${offset} 00000 n \n`).join('')
  // The table has 6 entries: the free entry 0 and the five objects. `file.length` is the place
  // where `xref` begins, because `file` ends just before it.
  return Buffer.from(
    `${file}xref\n0 6\n0000000000 65535 f \n${table}trailer << /Size 6 /Root 1 0 R >>\nstartxref\n${file.length}\n%%EOF\n`,
  )
}

const routeMap = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 480 240" width="480" height="240"><rect width="480" height="240" rx="12" fill="#e8f1f8"/><path d="M30 190C120 60 190 220 260 120S400 60 450 90" fill="none" stroke="#2563a8" stroke-width="6" stroke-linecap="round"/><g fill="#d9480f"><circle cx="30" cy="190" r="9"/><circle cx="260" cy="120" r="9"/><circle cx="450" cy="90" r="9"/></g></svg>`

/**
 * The links reload the page with another `?s=`, which the script reads to choose the prices. The
 * script reaches the elements `title` and `rows` through their ids, which browsers offer as global
 * names.
 */
const calculator = `<!doctype html>
<meta charset="utf-8">
<title>Toll calculator</title>
<style>body{font:16px system-ui;margin:2rem;color:#1c2733;background:#fff}td,th{padding:.4rem .8rem;border-bottom:1px solid #ccd5dd;text-align:left}nav a{margin-right:1rem}</style>
<nav><a href="?s=ferry">Ferry</a><a href="?s=bridge">Bridge</a><a href="#notes">Notes</a></nav>
<h1 id="title"></h1>
<table><thead><tr><th>Vehicle</th><th>Price</th></tr></thead><tbody id="rows"></tbody></table>
<h2 id="notes" style="margin-top:60rem">Notes</h2><p>Prices of last winter.</p>
<script>
const prices={ferry:[['Van',410],['Truck',980]],bridge:[['Van',65],['Truck',160]]}
const kind=new URLSearchParams(location.search).get('s')||'ferry'
title.textContent=kind==='bridge'?'Bridge':'Ferry'
rows.innerHTML=prices[kind].map(([n,p])=>'<tr><td>'+n+'</td><td>'+p+' kr</td></tr>').join('')
</script>
`

const depots = 'Bergen;Haugesund;Stavanger;Egersund;Arendal;Kristiansand;Mandal;Flekkefjord'.split(';')
/**
 * Quotes surround the header and the notes that contain a comma, so a reader that splits at commas
 * alone gets the wrong columns. The first row is `Bergen,120,0,4.2,"ferry, twice a day"`; every
 * third depot has that note.
 */
const stops = `depot,stops,late,"mean wait, minutes",note\n${depots
  .map(
    (depot, index) =>
      `${depot},${120 + index * 17},${(index * 7) % 11},${(4.2 + index / 3).toFixed(1)},"${index % 3 ? '' : 'ferry, twice a day'}"`,
  )
  .join('\n')}\n`

const settings = `# One document for each region
region: west
depots: [Bergen, Haugesund]
retry:
  tries: 6
  within_hours: 24
---
region: south
depots: [Arendal, Mandal]
retry: { tries: 3, within_hours: 12 }
`

/** A text file that is longer than the part that the server sends as a preview. */
const driverLog = Array.from(
  { length: 16_000 },
  (_, index) =>
    `2026-01-${String((index % 28) + 1).padStart(2, '0')} 06:${String(index % 60).padStart(2, '0')} driver ${index % 41} reached stop ${index}`,
).join('\n')

/**
 * Stored as the text of a file and not run here.
 */
const planner = `type Stop = { id: number; after?: number }

/** Ferries come first: whoever misses one waits for hours. */
export function order(stops: Stop[]): Stop[] {
  return stops.toSorted((a, b) => (a.after ?? 0) - (b.after ?? 0))
}
`

const briefing = `# Winter briefing

Drivers get **one page** for each day, and the page changes only when a ferry is cancelled.

1. Look at the first stop.
2. Check the ferry.
3. Go.

> Chains are in the left box.
`

/**
 * The script joins strings with `+`, because backticks and placeholders would be taken by the
 * template around it. The colours are variables that the surrounding page has to provide. Bars are
 * 20 to 99 percent high.
 */
const liveBlock = `\`\`\`html title="Stops for each hour"
<style>
  body { margin: 0; padding: 16px; font: 14px var(--font-sans); color: var(--foreground); background: var(--surface); }
  #bars { display: flex; align-items: end; gap: 4px; height: 120px; }
  #bars i { flex: 1; border-radius: 3px 3px 0 0; background: var(--brand); }
  button { margin-top: 12px; padding: 4px 10px; font: inherit; color: inherit; background: var(--muted); border: 1px solid var(--border); border-radius: 6px; }
</style>
<div id="bars"></div>
<button>Another day</button>
<script>
  const draw = (seed) => (bars.innerHTML = Array.from({ length: 16 }, (_, i) => '<i style="height:' + (20 + ((i * seed) % 80)) + '%"></i>').join(''))
  let seed = 37
  draw(seed)
  document.querySelector('button').onclick = () => draw((seed += 12))
</script>
\`\`\``

const diagram = `\`\`\`mermaid title="From order to driver"
flowchart LR
  order[Order] --> plan{Ferry needed?}
  plan -- yes --> ferry[Book the ferry]
  plan -- no --> route[Plan the route]
  ferry --> route --> driver[Driver’s page]
\`\`\``

const hours = Array.from({ length: 14 }, (_, index) => `${index + 6}:00`)
/**
 * Each row needs 16 cells: the depot, 14 hours and the total. The second row is the Markdown
 * separator, which aligns all columns but the first to the right.
 */
const wideTable = [
  ['Depot', ...hours, 'Total'],
  Array.from({ length: 16 }, (_, index) => (index === 0 ? '---' : '--:')),
  ...depots.slice(0, 5).map((depot, row) => {
    // Arbitrary but repeatable numbers below 23. Bergen starts with 6, 8, 10 and has a total of
    // 151.
    const counts = hours.map((_, index) => ((row + 2) * (index + 3)) % 23)
    return [depot, ...counts, counts.reduce((sum, count) => sum + count, 0)]
  }),
]
  .map((cells) => `| ${cells.join(' | ')} |`)
  .join('\n')

const commentText = `Everything that the pilot left behind is here. One ferry costs $c = 410 + 65n$ crowns for $n$ stops.[^price]

<details><summary>Who was asked</summary>

- [x] Drivers
- [ ] ==Customers==

</details>

[^price]: Without the bridge.`

/** Adds an issue whose description has every kind of formatting, with a file of every type that has a preview. */
export function addExhibition(cast: Cast, now: Date): void {
  const call = cast.as('ingrid')
  const { store, workspace, userId } = call
  let kept = 0
  /** Stores each file a second after the previous one, so that they keep this order. */
  const keep = (filename: string, contentType: string, content: string | Buffer) => {
    const file = { filename, contentType, bytes: Buffer.from(content), workspaceId: workspace.id, ownerId: userId }
    // `kept` grows before it is used, so the first file is dated one second after the point 71
    // hours ago. All files are thus older than the issue, even those stored inside the callbacks
    // below, because this clock replaces the outer one.
    const added = new Date(now.getTime() - 71 * hour + (kept += 1000)).toISOString()
    return store.during({ now: () => added }, () => insertFile(store, file).id)
  }
  const at = (ago: number, happens: () => void) =>
    store.during({ now: () => new Date(now.getTime() - ago * hour).toISOString() }, happens)

  at(70, () => {
    // The route map is stored here but goes to the comment, not to the issue.
    const [heatMap, map, briefingId] = [
      keep('waiting-times.png', 'image/png', drawHeatMap()),
      keep('route-12.svg', 'image/svg+xml', routeMap),
      keep('winter-briefing.md', 'text/markdown', briefing),
    ]
    // Backslashes are doubled, because the template would otherwise swallow those of the formulas.
    const description = `The pilot ran for two weeks in the west. **Drivers waited less**, but ferries still decide the day.[^ferry]

${diagram}

The mean wait is $w = \\frac{1}{n}\\sum_{i=1}^{n} t_i$ over all stops:

$$
w_{\\text{west}} = 4.2\\ \\text{min} \\qquad w_{\\text{south}} = 6.8\\ \\text{min}
$$

${liveBlock}

${wideTable}

![waiting-times.png](${stableAddress(heatMap)})

!file[winter-briefing.md](${stableAddress(briefingId)})

<details><summary>How we counted</summary>

A stop is late after ==ten minutes==. Stops without a driver count as one hour.

</details>

[^ferry]: Two of nine were cancelled.`
    const issue = createIssue(call, {
      title: 'Report on the winter pilot',
      status: 'todo',
      description,
      attachment_ids: [heatMap, briefingId],
      suppress_run: true,
    })
    // Nested so that it can use the id of the issue. The inner clock applies here, so the comment
    // comes ten hours after the issue.
    at(60, () => {
      // The video lies in `files` next to this module, and seeding stops with an error if it
      // cannot be read. In the JSON file, the second id is put in as text after serializing,
      // because 9007199254740993 is 2^53 + 1, which a JavaScript number cannot hold.
      const attachment_ids = [
        map,
        keep('route-12.webm', 'video/webm', readFileSync(new URL('files/route-12.webm', import.meta.url))),
        keep('new-stop.wav', 'audio/wav', playHorn()),
        keep(
          'summary.pdf',
          'application/pdf',
          printPage(['Winter pilot', 'Drivers waited 4.2 minutes.', 'Ferries decide the day.']),
        ),
        keep('toll-calculator.html', 'text/html', calculator),
        keep('stops.csv', 'text/csv', stops),
        keep('regions.yaml', 'application/yaml', settings),
        keep(
          'orders.json',
          'application/json',
          JSON.stringify({
            total: 2,
            orders: [
              { id: 1, stops: ['Bergen'] },
              { id: 2, stops: [] },
            ],
          }).replace('"id":2', '"id":9007199254740993'),
        ),
        keep('order-stops.ts', 'text/plain', planner),
        keep('driver-log.txt', 'text/plain', driverLog),
        keep('raw-data.bin', 'application/octet-stream', Buffer.from([0, 1, 2, 3])),
      ]
      createComment(call, issue.id, {
        content: commentText,
        attachment_ids,
        suppress_agent_ids: [],
      })
    })
  })
}
