import { expect, it } from 'vitest'
import { handleAppShortcut, type ShortcutInput } from './keyboard-shortcuts.ts'

/** Builds the input event of a combination such as "Ctrl+Shift+R". A trailing "…" marks a held key that repeats. */
function press(combination: string): ShortcutInput {
  const [, held, name, repeat] = /^((?:(?:Ctrl|Cmd|Alt|Shift)\+)*)(.+?)(…?)$/.exec(combination)!
  return {
    type: 'keyDown',
    key: name!,
    code: name === 'ц' ? 'KeyW' : '',
    control: held!.includes('Ctrl'),
    meta: held!.includes('Cmd'),
    alt: held!.includes('Alt'),
    shift: held!.includes('Shift'),
    isAutoRepeat: repeat === '…',
  }
}
const noZoom = { getZoomLevel: () => 0, setZoomLevel() {} }
const tab = (key: number) => ({ action: 'select-tab', key })

it.each([
  { outcome: true, linux: ['Ctrl+Shift+R', 'Ctrl+Alt+r', 'F5', 'Shift+F5'], mac: ['Cmd+Shift+R', 'F5'] },
  { outcome: tab(1), linux: ['Ctrl+1', 'Ctrl+Shift+1'], mac: ['Cmd+1'] },
  { outcome: tab(9), linux: ['Ctrl+9'], mac: ['Cmd+9'] },
  { outcome: 'open-settings', linux: ['Ctrl+,'], mac: ['Cmd+,'] },
  { outcome: 'new-window', linux: ['Ctrl+Shift+N'], mac: ['Cmd+Shift+n'] },
  { outcome: 'close-tab', linux: ['Ctrl+w', 'Ctrl+ц'], mac: ['Cmd+W'] },
  { outcome: true, linux: ['Ctrl+w…', 'Ctrl+1…', 'Ctrl+,…', 'Ctrl+Shift+N…'], mac: ['Cmd+w…'] },
  {
    outcome: false,
    linux: ['Ctrl+Alt+1', 'Ctrl+Cmd+1', 'Cmd+1', '1', 'r', 'Ctrl+n', 'Ctrl+Shift+W', 'Ctrl+k'],
    mac: ['Ctrl+1', 'Cmd+n', 'Ctrl+r'],
  },
])('$linux on Linux and $mac on macOS: $outcome', ({ outcome, linux, mac }) => {
  for (const keys of linux) expect(handleAppShortcut(press(keys), noZoom, 'linux'), keys).toEqual(outcome)
  for (const keys of mac) expect(handleAppShortcut(press(keys), noZoom, 'darwin'), keys).toEqual(outcome)
  expect(handleAppShortcut({ ...press('Ctrl+1'), type: 'keyUp' }, noZoom, 'linux')).toBe(false)
})

it('zooms in steps, as far as is sensible', () => {
  let level = 0
  const page = { getZoomLevel: () => level, setZoomLevel: (next: number) => void (level = next) }
  const levelAfter = (keys: string, times = 1) => {
    for (let i = 0; i < times; i++) expect(handleAppShortcut(press(keys), page, 'linux')).toBe(true)
    return level
  }
  expect(levelAfter('Ctrl+=')).toBe(0.5)
  expect(levelAfter('Ctrl+Shift++')).toBe(1)
  expect(levelAfter('Ctrl++')).toBe(1.5)
  expect(levelAfter('Ctrl+=…', 20)).toBe(4.5)
  expect(levelAfter('Ctrl+0')).toBe(0)
  expect(levelAfter('Ctrl+Shift+_')).toBe(-0.5)
  expect(levelAfter('Ctrl+-…', 20)).toBe(-3)
})
