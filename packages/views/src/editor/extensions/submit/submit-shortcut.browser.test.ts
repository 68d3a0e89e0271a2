import { createShortcutChord } from '@quorvel/core/shortcuts/shortcut-chord.ts'
import { useShortcutStore } from '@quorvel/core/shortcuts/shortcut-store.ts'
import { afterEach, expect, it, vi } from 'vitest'
import { mountEditor } from '../../testing/mount-editor.ts'
import { selectText } from '../../testing/type-into.ts'

const { setShortcut, resetShortcut } = useShortcutStore.getState()
afterEach(() => resetShortcut('send'))

function mount(hasEnterAction = false) {
  const [submit, enter] = [vi.fn(), vi.fn()]
  const mounted = mountEditor('- one', {
    onSubmitRef: { current: submit },
    onEnterRef: { current: hasEnterAction ? enter : undefined },
  })
  selectText(mounted.editor, 'one')
  return {
    submit,
    enter,
    markdown: mounted.markdown,
    press: (more: KeyboardEventInit = {}) =>
      mounted.editor.view.dom.dispatchEvent(
        new KeyboardEvent('keydown', { key: 'Enter', bubbles: true, cancelable: true, ...more }),
      ),
  }
}

it('sends by the keys that the person chose, and leaves Enter to the text', () => {
  const { submit, press, markdown } = mount()
  press()
  expect([submit.mock.calls.length, markdown()]).toEqual([0, '- one\n-'])
  press({ ctrlKey: true, shiftKey: true })
  expect(submit).not.toHaveBeenCalled()
  press({ ctrlKey: true })
  expect(submit).toHaveBeenCalledOnce()
})

it('where Enter sends, Shift and Enter begin the next item', () => {
  setShortcut('send', createShortcutChord('Enter'))
  const { submit, press, markdown } = mount()
  press({ shiftKey: true })
  expect([submit.mock.calls.length, markdown()]).toEqual([0, '- one\n-'])
  press()
  expect([submit.mock.calls.length, markdown()]).toEqual([1, '- one\n-'])
})

it("runs a host's own action for Enter once, however long the key is held", () => {
  setShortcut('send', createShortcutChord('Enter'))
  const { submit, enter, press } = mount(true)
  press()
  press({ repeat: true })
  press({ shiftKey: true })
  expect([enter.mock.calls.length, submit.mock.calls.length]).toEqual([1, 0])
  press({ ctrlKey: true })
  expect([enter.mock.calls.length, submit.mock.calls.length]).toEqual([1, 1])
})
