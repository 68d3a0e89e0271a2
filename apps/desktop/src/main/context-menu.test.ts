import { EventEmitter } from 'node:events'
import type { ContextMenuRequest } from '@quorvel/core/desktop/bridge.ts'
import { beforeEach, expect, it, vi } from 'vitest'
import { contextMenuActions, isContextMenuRequest } from '../shared/context-menu.ts'
import { buildContextMenuRequest, type Click, installContextMenu } from './context-menu.ts'

const far = vi.hoisted(() => ({
  pushed: [] as ContextMenuRequest[],
  opened: [] as string[],
  hear: (_value: unknown, _sender: object) => {},
}))
vi.mock('./page-door.ts', () => ({
  answer() {},
  hear: (_channel: string, work: typeof far.hear) => void (far.hear = work),
  sendToLiveRenderer: (_window: object, _channel: string, request: ContextMenuRequest) => far.pushed.push(request),
}))
vi.mock('electron', () => ({
  BrowserWindow: { fromWebContents: () => ({}) },
  clipboard: {},
  shell: { openExternal: (url: string) => Promise.resolve(far.opened.push(url)) },
}))

const all = { canCut: true, canCopy: true, canPaste: true, canSelectAll: true } as Click['editFlags']
const nothing: Click = {
  x: 1,
  y: 2,
  isEditable: false,
  editFlags: all,
  selectionText: '',
  misspelledWord: '',
  dictionarySuggestions: [],
  linkURL: '',
  mediaType: 'none',
  hasImageContents: false,
}
const typo = { misspelledWord: 'teh', dictionarySuggestions: ['the', 'ten'] }

it.each([
  { on: 'nothing', click: {}, offered: [], words: [] },
  { on: 'selected text', click: { selectionText: ' a ', ...typo }, offered: ['copy'], words: [] },
  {
    on: 'an empty field',
    click: { isEditable: true, editFlags: { ...all, canCut: false, canCopy: false } },
    offered: ['paste', 'selectAll'],
    words: [],
  },
  {
    on: 'a misspelled word',
    click: { isEditable: true, ...typo },
    offered: ['addToDictionary', 'cut', 'paste', 'selectAll'],
    words: ['the', 'ten'],
  },
  { on: 'a link', click: { linkURL: 'https://team.example' }, offered: ['openLink', 'copyLink'], words: [] },
  { on: 'a mail link', click: { linkURL: 'mailto:a@team.example' }, offered: [], words: [] },
  { on: 'an image', click: { mediaType: 'image', hasImageContents: true }, offered: ['copyImage'], words: [] },
] as const)('offers $offered on $on', ({ click, offered, words }) => {
  const request = buildContextMenuRequest(1, { ...nothing, ...click })
  expect(contextMenuActions(request)).toEqual(offered)
  expect(request.suggestions).toEqual(words)
  expect(isContextMenuRequest(request)).toBe(true)
  expect(isContextMenuRequest({ ...request, suggestions: [1] })).toBe(false)
})

beforeEach(() => {
  far.pushed.length = 0
  far.opened.length = 0
})

it('carries out one offered command of the last click, on its own copy of it', () => {
  const done: string[] = []
  const page = Object.assign(new EventEmitter(), {
    cut: () => done.push('cut'),
    paste: () => done.push('paste'),
    replaceMisspelling: (word: string) => done.push(word),
  })
  installContextMenu(page as unknown as Electron.WebContents)
  const rightClick = (click: Partial<Click>) => page.emit('context-menu', {}, { ...nothing, ...click })
  const run = (...commands: unknown[]) => commands.forEach((command) => far.hear(command, { page }))

  run({ id: 1, type: 'paste' })
  rightClick({ isEditable: true })
  rightClick({ isEditable: true, ...typo })
  expect(far.pushed.map(({ id }) => id)).toEqual([1, 2])
  run({ id: 1, type: 'paste' }, { id: 2, type: 'copyLink' }, { id: 2, type: 'reload' }, null)
  run({ id: 2, type: 'replaceMisspelling', index: 2 }, { id: 2, type: 'replaceMisspelling', index: 0.5 })
  expect(done).toEqual([])
  run({ id: 2, type: 'replaceMisspelling', index: 1 }, { id: 2, type: 'paste' })
  expect(done).toEqual(['ten'])

  rightClick({ linkURL: 'https://team.example/a' })
  far.hear({ id: 3, type: 'openLink' }, { page: {} })
  run({ id: 3, type: 'openLink', url: 'https://elsewhere.example' }, { id: 3, type: 'openLink' })
  expect(far.opened).toEqual(['https://team.example/a'])
})
