import { Selection } from '@tiptap/pm/state'
import { expect, it, onTestFinished, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import { applyAwarenessUpdate, Awareness, encodeAwarenessUpdate } from 'y-protocols/awareness'
import { applyUpdate, Doc, encodeStateAsUpdate } from 'yjs'
import { createDocumentCodec } from '../../schema/create-document-codec.ts'
import { mountEditor } from '../../testing/mount-editor.ts'
import { createRandom } from '../../testing/random.ts'
import { pressKey, typeText } from '../../testing/type-into.ts'
import { coalesceAwarenessChanges } from './coalesce-awareness-changes.ts'
import { renderCaret } from './render-caret.ts'

/** Has what one person changes reach the other, as a server passes it on. */
function passOn({ document, awareness }: Desk, far: Desk): void {
  document.on('update', (update: Uint8Array, origin: unknown) => {
    if (origin !== 'far') applyUpdate(far.document, update, 'far')
  })
  awareness.on('update', (_: unknown, origin: unknown) => {
    if (origin === 'far') return
    applyAwarenessUpdate(far.awareness, encodeAwarenessUpdate(awareness, [awareness.clientID]), 'far')
  })
}

interface Desk {
  document: Doc
  awareness: Awareness
}

function createDesk(document: Doc): Desk {
  const awareness = new Awareness(document)
  onTestFinished(() => awareness.destroy())
  return { document, awareness }
}

const sitDown = ({ document, awareness }: Desk, name: string) =>
  mountEditor('', { collaboration: { document, provider: { awareness }, user: { id: name, name, color: '#8a3ffc' } } })

it('gives both the same text, each with their own undo, and shows where the other writes', async () => {
  const [here, there] = [createDesk(createDocumentCodec().createYDoc('One\n\nTwo')), createDesk(new Doc())]
  applyUpdate(there.document, encodeStateAsUpdate(here.document))
  passOn(here, there)
  passOn(there, here)
  const [ada, ben] = [sitDown(here, 'Ada'), sitDown(there, 'Ben')]
  ben.editor.commands.insertContentAt(9, '!')
  ada.editor.view.focus()
  ada.editor.commands.setTextSelection(4)
  await userEvent.keyboard('?')
  expect([ada.markdown(), ben.markdown()]).toEqual(['One?\n\nTwo!', 'One?\n\nTwo!'])

  await vi.waitFor(() => expect(ben.element.querySelector('[data-collaborator="member:Ada"]')?.textContent).toBe('Ada'))
  ada.editor.commands.undo()
  expect([ada.markdown(), ben.markdown()]).toEqual(['One\n\nTwo!', 'One\n\nTwo!'])
})

/** Two people who write while their machines can't reach each other, until `meet`. */
function sitApart(text: string) {
  const start = encodeStateAsUpdate(createDocumentCodec().createYDoc(text))
  const seats = ['Ada', 'Ben'].map((name) => {
    const desk = createDesk(new Doc())
    applyUpdate(desk.document, start)
    return { ...desk, ...sitDown(desk, name) }
  })
  const meet = () => {
    // What they mend when they meet reaches the other in the second round.
    for (const { document } of [...seats, ...seats])
      for (const far of seats)
        if (far.document !== document) applyUpdate(far.document, encodeStateAsUpdate(document), 'far')
    return seats.map(({ markdown }) => markdown())
  }
  return { seats, meet }
}

it('ends with the same text, whatever both did at once', () => {
  const text = '- a b\n\n  c\n   - d\n- [ ] e\n   - f\n\n> g h\n\n1. i\n2. j\n\n| k | l |\n| - | - |\n| m | n |\n\no p'
  for (let seed = 1; seed <= 20; seed += 1) {
    const { below, pick } = createRandom(seed)
    const { seats, meet } = sitApart(text)
    for (const { editor } of seats)
      for (let step = 0; step < 5; step += 1) {
        const { doc, tr } = editor.state
        editor.view.dispatch(tr.setSelection(Selection.near(doc.resolve(below(doc.content.size)))))
        const key = pick(['Enter', 'Tab', 'Shift-Tab', 'Backspace', 'x'])
        if (key === 'x') typeText(editor, key)
        else pressKey(editor, key)
      }
    const [one, other] = meet()
    expect(one, `seed ${seed}`).toBe(other)
  }
})

it('keeps what is nested in an item whose paragraphs went, one by each', () => {
  const { seats, meet } = sitApart('- a\n\n  b\n   - c')
  seats[0]!.editor.commands.deleteRange({ from: 2, to: 5 })
  seats[1]!.editor.commands.deleteRange({ from: 5, to: 8 })
  expect(seats.map(({ markdown }) => markdown())).toEqual(['- b\n   - c', '- a\n   - c'])
  const [one, other] = meet()
  expect(one).toContain('- c')
  expect(other).toBe(one)
})

it('hears many changes of carets as one, the latest, and everything else at once', async () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const { awareness } = createDesk(new Doc())
  const coalesced = coalesceAwarenessChanges(awareness)
  const [onChange, onUpdate] = [vi.fn(), vi.fn()]
  coalesced.on('change', onChange)
  coalesced.on('update', onUpdate)
  for (let turn = 0; turn < 10; turn += 1) coalesced.setLocalStateField('turn', turn)
  expect([onChange.mock.calls.length, onUpdate.mock.calls.length]).toEqual([0, 10])
  await vi.advanceTimersByTimeAsync(50)
  expect(onChange).toHaveBeenCalledOnce()
  coalesced.setLocalStateField('turn', 11)
  coalesced.off('change', onChange)
  await vi.advanceTimersByTimeAsync(50)
  expect(onChange).toHaveBeenCalledOnce()
  expect(awareness.getLocalState()).toEqual({ turn: 11 })
})

it('draws a caret without an id or a colour plainly, and hides each from what is read aloud or quoted', () => {
  const caret = renderCaret({ name: 'Ada' })
  expect([caret.ariaHidden, caret.textContent, caret.style.borderColor]).toEqual(['true', 'Ada', ''])
  expect('collaborator' in caret.dataset).toBe(false)
  expect(renderCaret({ id: 'a1', kind: 'agent' }).dataset['collaborator']).toBe('agent:a1')
})
