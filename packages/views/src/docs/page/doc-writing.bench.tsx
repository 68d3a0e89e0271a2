import type { DocComment } from '@quorvel/core/api/endpoints/docs.ts'
import { createRoot } from 'react-dom/client'
import { InWindow, serveDirectory } from '../../actors/actors.test-support.tsx'
import { longText, typeAndMeasure } from '../../editor/typing.bench.tsx'
import { frame, rest } from '../../testing/frames.ts'
import { signInAs } from '../../testing/sign-in-as.ts'
import { DocPageContent } from './doc-page-content.tsx'

const createdAt = '2026-01-02T03:04:05Z'

/**
 * Returns the times in ms from each key press until the letter is visible, in a document with 20,000 words and 100
 * discussions. Must run in a browser.
 */
export async function measureDocWriting({ keys = 100 } = {}): Promise<number[]> {
  const content = longText(110_000)
  const passages = content.split('\n\n').filter((block) => /^[a-z ]+$/.test(block))
  const comments = Array.from({ length: 100 }, (_, index): DocComment => {
    const anchorQuote = passages[Math.floor((index * passages.length) / 100)]!.slice(0, 60)
    return { id: `c${index}`, authorType: 'member', authorId: 'mira', content: 'Why?', createdAt, anchorQuote }
  })
  Object.assign(serveDirectory({}), {
    getDoc: async (id: string) => ({ id, title: 'Long', content, revision: 1, versionCount: 1 }),
    listDocTree: async () => ({ docs: [], folders: [] }),
    listDocComments: async () => comments,
    listDocTaskRuns: async () => [],
    createDocCollabTicket: async () => ({ enabled: false }),
    updateDoc: async (id: string, fields: object) => ({ id, title: 'Long', ...fields, revision: 2, versionCount: 1 }),
  })
  signInAs('mira')
  const place = document.body.appendChild(document.createElement('div'))
  place.className = 'h-screen bg-page-canvas'
  const root = createRoot(place)
  root.render(
    <InWindow>
      <DocPageContent docId="d" />
    </InWindow>,
  )
  const text = () => place.querySelector<HTMLElement>('.ProseMirror')
  while (!text()) await frame()
  while (CSS.highlights.get('doc-discussion')?.size !== comments.length) await frame()
  place.querySelector<HTMLElement>('[aria-label="Discussions"]')?.click()
  await rest(500)
  const paragraph = [...text()!.querySelectorAll(':scope > p')].at(50)!
  text()!.focus()
  document.getSelection()!.collapse(paragraph.firstChild, 3)
  await frame()
  await typeAndMeasure(5)
  const times = await typeAndMeasure(keys)
  root.unmount()
  place.remove()
  return times
}
