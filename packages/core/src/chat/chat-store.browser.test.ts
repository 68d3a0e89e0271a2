/*
 * Tests the chat store together with the draft store in a real browser, where both keep their
 * values in `localStorage`. Most tests change state through the store's actions, then call
 * `reopen`, which stores pending drafts, leaves the workspace and builds a new store from what was
 * kept. Others put values into storage first and check how they are read. Storage, the current
 * workspace and the draft store are shared by all tests, so each one starts outside any workspace
 * with empty storage.
 */
import { beforeEach, describe, expect, it } from 'vitest'
import { defaultStorage } from '../platform/storage.ts'
import type * as workspaceIdentity from '../platform/workspace-identity.ts'
import { setCurrentWorkspace } from '../platform/workspace-identity.ts'
import type { FileAttachment } from '../types/comment.ts'
import type * as chatDrafts from './chat-draft-store.ts'
import { DRAFT_NEW_SESSION, useChatDraftStore } from './chat-draft-store.ts'
import { createChatStore } from './chat-store.ts'

const enter = async (slug: string | null) => {
  // The slug also serves as the id, since these tests need no separate one.
  setCurrentWorkspace(slug, slug)
  // Callers read the stores right after this, so reactions to the switch get a microtask to run
  // first.
  await Promise.resolve()
}
/** Like a reload: state that wasn't stored is lost. */
const reopen = async (slug: string) => {
  // Has to come before the workspace is left, while pending drafts still belong to it.
  useChatDraftStore.writeNow()
  await enter(null)
  // Created outside any workspace, so the values of `slug` arrive through the rehydration that the
  // next line sets off.
  const store = createChatStore({ storage: defaultStorage })
  await enter(slug)
  return store
}
/**
 * Writes the stored form directly, which allows entries that the store's actions would not
 * produce.
 */
const storeDrafts = (slug: string, state: Record<string, unknown>) =>
  localStorage.setItem(`quorvel:chat:drafts:${slug}`, JSON.stringify({ state, version: 0 }))

beforeEach(async () => {
  // Leaves first and clears afterwards, so that anything stored on leaving is cleared as well.
  await enter(null)
  localStorage.clear()
})

describe('the floating window', () => {
  it('starts closed in its usual size, also after unreadable values', () => {
    // Null stores nothing, `0` becomes the number 0 and `abc` becomes NaN. All three are falsy, so
    // the width falls back to 380.
    for (const width of [null, '0', 'abc']) {
      if (width) localStorage.setItem('quorvel:chat:width', width)
      expect(createChatStore({ storage: defaultStorage }).getState()).toMatchObject({
        isOpen: false,
        floatingChatEnabled: true,
        chatWidth: 380,
        chatHeight: 600,
        isExpanded: false,
        activeSessionId: null,
        inputDrafts: {},
      })
    }
  })

  it('closes when it is switched off', () => {
    const { setOpen, setFloatingChatEnabled } = createChatStore({ storage: defaultStorage }).getState()
    setOpen(true)
    setFloatingChatEnabled(false)
    // A second store on the same storage shows that both values were stored, not just set in the
    // first one.
    const state = createChatStore({ storage: defaultStorage }).getState()
    expect([state.isOpen, state.floatingChatEnabled]).toEqual([false, false])
  })

  it('keeps its size in every workspace, and the rest in each', async () => {
    const store = await reopen('acme')
    const { setChatSize, setExpanded, setActiveSession, setQuickChatAgentId, startNewChat } = store.getState()
    setChatSize(500, 700)
    // Must follow `setChatSize`, which ends the expanded state.
    setExpanded(true)
    setActiveSession('s')
    await enter('other')
    // Nothing is stored for `other`, so its own values are the defaults, while the width is
    // shared.
    expect(store.getState()).toMatchObject({ chatWidth: 500, isExpanded: false, activeSessionId: null })
    await enter('acme')
    expect(store.getState()).toMatchObject({ chatHeight: 700, isExpanded: true, activeSessionId: 's' })
    setQuickChatAgentId('fern')
    startNewChat()
    expect(store.getState()).toMatchObject({
      selectedAgentId: 'fern',
      activeSessionId: null,
      isOpen: true,
      newChatRequest: 1,
    })
  })
})

it('keeps twelve chats in the bar and remembers fifty closed ones', async () => {
  const store = await reopen('acme')
  const { keepChatInBar, dismissChatFromBar } = store.getState()
  // Dismisses `closed-0` to `closed-50`. The limit of fifty pushes out `closed-0`.
  for (let id = 0; id < 51; id += 1) dismissChatFromBar(`closed-${id}`, 'then')
  // Dismissing a chat again moves it to the end with its new time, and the count stays at fifty.
  dismissChatFromBar('closed-1', 'now')
  // Thirteen chats for twelve places: `kept-0` drops out and `kept-12` is first.
  for (let id = 0; id < 13; id += 1) keepChatInBar(`kept-${id}`)
  // Goes to the front and pushes out `kept-1`, so `kept-2` is last. It also leaves the dismissed
  // chats, of which 49 remain.
  keepChatInBar('closed-9')
  const { chatBarKept, chatBarDismissed } = (await reopen('acme')).getState()
  expect([chatBarKept.length, chatBarKept[0], chatBarKept.at(-1)]).toEqual([12, 'closed-9', 'kept-2'])
  expect(Object.entries(chatBarDismissed).at(-1)).toEqual(['closed-1', 'now'])
  expect([Object.keys(chatBarDismissed).length, 'closed-9' in chatBarDismissed]).toEqual([49, false])
})

describe('drafts', () => {
  const file = (id: string): FileAttachment => ({ id, filename: `${id}.png`, url: `/${id}` })
  const upload = (clientUploadId: string) =>
    ({ clientUploadId, status: 'uploading', filename: 'a.png', size: 1 }) as const

  it('survive a restart in their workspace, without empty texts and broken uploads', async () => {
    const { getState } = await reopen('acme')
    const drafts = getState()
    drafts.setInputDraft('s', 'Hello  ')
    drafts.appendToInputDraft('s', 'World')
    drafts.setInputDraft('empty', '')
    // One upload is left in each state: `running` never finishes, and the next lines fail one and
    // settle the other.
    for (const id of ['running', 'failed', 'done']) drafts.addInputDraftUpload('s', upload(id))
    drafts.failInputDraftUpload('s', 'failed', 'Too large')
    drafts.settleInputDraftUpload('s', 'done', file('f'))
    drafts.markDraftRestoreApplied('r')
    for (const id of ['one', 'two', 'two'])
      drafts.enqueuePendingSendRestore({ id, sessionId: 's', content: id, attachments: [] })
    // The empty text is still there in memory. It only disappears with the reload.
    expect(getState().inputDrafts).toEqual({ s: 'Hello\n\nWorld', empty: '' })

    const next = (await reopen('acme')).getState()
    expect(next.inputDrafts).toEqual({ s: 'Hello\n\nWorld' })
    // `running` is gone, as its upload cannot continue after a reload. The failed one stays.
    expect(next.inputDraftAttachments['s']?.map(({ clientUploadId }) => clientUploadId)).toEqual(['failed', 'done'])
    expect(next.appliedDraftRestoreIds).toEqual(['r'])
    // `two` was queued twice but is kept once.
    expect(next.pendingSendRestores['s']?.map(({ id }) => id)).toEqual(['one', 'two'])
    await enter('other')
    expect(useChatDraftStore.getState()).toMatchObject({ inputDrafts: {}, pendingSendRestores: {} })
  })

  it('of two windows are both kept', async () => {
    const { getState } = await reopen('acme')
    // A frame has its own module instances but shares `localStorage`, so it acts as a second
    // window.
    const frame = document.createElement('iframe')
    document.body.append(frame)
    const page = frame.contentWindow as unknown as typeof globalThis
    // `eval` runs the import inside the frame. A plain `import` would return the modules that this
    // page already uses.
    const load = async <Module>(path: string) => (await page.eval(`import('/packages/core/src/${path}')`)) as Module
    const identity = await load<typeof workspaceIdentity>('platform/workspace-identity.ts')
    const other = await load<typeof chatDrafts>('chat/chat-draft-store.ts')
    // The frame's identity module knows nothing of the workspace entered above, so it has to be
    // set there too.
    identity.setCurrentWorkspace('acme', 'acme')
    await Promise.resolve()

    getState().setInputDraft('one', 'Written here')
    other.useChatDraftStore.getState().setInputDraft('other', 'Written there')
    frame.remove() // Unloading makes the page store its pending changes.
    const kept = { one: 'Written here', other: 'Written there' }
    // The frame stores its draft on removal, this page only within `reopen`. If the later write
    // replaced everything, the frame's draft would be lost.
    expect((await reopen('acme')).getState().inputDrafts).toEqual(kept)
  })

  it('do not take back an upload that they no longer wait for', async () => {
    const { getState } = await reopen('acme')
    const { addInputDraftUpload, clearInputDraft, settleInputDraftUpload, addInputDraftAttachment } = getState()
    addInputDraftUpload('s', upload('u'))
    clearInputDraft('s')
    // The upload finishes after its draft was cleared. With no entry waiting for it, the file must
    // not reappear.
    settleInputDraftUpload('s', 'u', file('f'))
    expect(getState().inputDraftAttachments).toEqual({})
    addInputDraftAttachment('s', file('f'))
    // Has the same id as the file before, so it replaces that one instead of joining it.
    addInputDraftAttachment('s', { ...file('f'), filename: 'b.png' })
    expect(getState().inputDraftAttachments['s']?.map(({ filename }) => filename)).toEqual(['b.png'])
  })

  // The slot of the selected agent becomes the draft for a new chat, and those of other agents are
  // dropped. Without a selected agent none is taken over, and a draft that already exists for a
  // new chat wins.
  it.each([
    { selected: 'a', stored: { 'text:__new__:a': 'A', 'text:__new__:b': 'B' }, drafts: { [DRAFT_NEW_SESSION]: 'A' } },
    { selected: null, stored: { 'text:__new__:a': 'A' }, drafts: {} },
    {
      selected: 'a',
      stored: { 'text:__new__:a': 'A', 'text:__new__': 'New' },
      drafts: { [DRAFT_NEW_SESSION]: 'New' },
    },
  ])('for a new chat with $selected become one of $stored', async ({ selected, stored, drafts }) => {
    if (selected) localStorage.setItem('quorvel:chat:selectedAgentId:acme', selected)
    storeDrafts('acme', stored)
    expect((await reopen('acme')).getState().inputDrafts).toEqual(drafts)
    // A second reload must give the same result, so the conversion has to be stored and harmless
    // to repeat.
    expect((await reopen('acme')).getState().inputDrafts).toEqual(drafts)
  })

  it('are read without whatever is broken', async () => {
    storeDrafts('acme', {
      'text:s': 5,
      'files:s': 'none',
      'restore:x': { id: 'x', content: 'X' },
      'restore:y': { id: 'y', content: 'Y', sessionId: 's', attachments: [{ id: 1 }, file('f')] },
    })
    // Broken parts are dropped one by one: `x` lacks its session, whereas `y` stays and loses only
    // the attachment that is incomplete.
    expect((await reopen('acme')).getState()).toMatchObject({
      inputDrafts: {},
      inputDraftAttachments: {},
      pendingSendRestores: { s: [{ id: 'y', attachments: [{ id: 'f' }] }] },
    })
  })
})
