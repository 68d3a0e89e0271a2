import { QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { createRoot } from 'react-dom/client'
import { userEvent } from 'vitest/browser'
import { frame } from '../testing/frames.ts'
import type { ContentEditorHandle } from './content-editor-handle.ts'
import { ContentEditor } from './content-editor.tsx'

const words = 'the visit notes merge when both tabs reconnect so that no edit is ever lost without a word'.split(' ')
const sentence = (index: number, length: number) =>
  Array.from({ length }, (_, at) => words[(index * 7 + at * 3) % words.length]).join(' ')

const kinds: ((index: number) => string)[] = [
  (index) => `## ${sentence(index, 5)}`,
  (index) => `${sentence(index, 24)} **${sentence(index, 3)}** ${sentence(index + 1, 12)}`,
  (index) => `- ${sentence(index, 8)}\n- ${sentence(index, 5)}\n  - ${sentence(index + 2, 6)}`,
  (index) => `${sentence(index, 12)} \`sync/queue.ts\` [${sentence(index, 3)}](https://team.example/${index})`,
  (index) => `\`\`\`ts\nconst held = ${index}\nreturn merge(held, next)\n\`\`\``,
  (index) => sentence(index, 40),
  (index) => `- [ ] ${sentence(index, 7)}\n- [x] ${sentence(index, 6)}`,
  (index) => `> ${sentence(index, 18)}`,
]

/** Creates a typical document with about this number of characters. */
export function longText(size: number): string {
  const blocks: string[] = []
  for (let length = 0; length < size; length += blocks.at(-1)!.length + 2)
    blocks.push(kinds[blocks.length % kinds.length]!(blocks.length))
  return blocks.join('\n\n')
}

/** Measures the milliseconds from each key press to the frame that shows the letter. */
export async function typeAndMeasure(keys: number, name = 'e'): Promise<number[]> {
  const times: number[] = []
  const measure = ({ timeStamp }: KeyboardEvent) =>
    requestAnimationFrame(() => {
      const painted = new MessageChannel()
      painted.port1.addEventListener('message', () => times.push(performance.now() - timeStamp), { once: true })
      painted.port1.start()
      painted.port2.postMessage(null)
    })
  document.addEventListener('keydown', measure, true)
  for (let key = 0; key < keys; key += 1) {
    await userEvent.keyboard(name)
    // The pace of a typist, so that each key is rendered separately.
    await new Promise((resolve) => setTimeout(resolve, 30 + ((key * 7) % 17)))
  }
  document.removeEventListener('keydown', measure, true)
  return times
}

/** Measures typing in a native text field. No editor can be faster in this browser. */
export async function measurePlainField(keys = 60): Promise<number[]> {
  const field = document.body.appendChild(document.createElement('textarea'))
  field.focus()
  const times = await typeAndMeasure(keys)
  field.remove()
  return times
}

export interface TypingFigures {
  /** The milliseconds from mounting the editor until its text is painted. */
  open: number
  /** For each typed character, the milliseconds from the key press until the character is painted. */
  keys: number[]
  /**
   * The milliseconds from each press of Enter until the new line is painted. It is longer than `keys`, because all blocks below the new line move.
   */
  newLines: number[]
}

/** Runs inside a page. Types in the middle of a text that is also being saved. */
export async function measureTyping(size: number, { keys = 60 } = {}): Promise<TypingFigures> {
  const place = document.body.appendChild(document.createElement('div'))
  place.className = 'h-screen overflow-auto bg-page-canvas'
  const root = createRoot(place)
  const text = longText(size)
  let handle: ContentEditorHandle | null = null
  const startedAt = performance.now()
  const ready = Promise.withResolvers<void>()
  root.render(
    <QueryClientProvider client={new QueryClient()}>
      <ContentEditor
        ref={(current) => void (handle = current)}
        defaultValue={text}
        onReady={ready.resolve}
        onUpdate={() => {}}
        flushPendingOnUnmount
      />
    </QueryClientProvider>,
  )
  await ready.promise
  await frame()
  await frame()
  const open = performance.now() - startedAt
  const blocks = place.querySelector('.ProseMirror')!.childElementCount
  handle!.focusAtAnchor({ block: Math.floor(blocks / 2), offset: 3, bias: 1 })
  await frame()
  await typeAndMeasure(5)
  const times = await typeAndMeasure(keys)
  const newLines = await typeAndMeasure(keys / 2, '{Enter}')
  root.unmount()
  place.remove()
  return { open, keys: times, newLines }
}
