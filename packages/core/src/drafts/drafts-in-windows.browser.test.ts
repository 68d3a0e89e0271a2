import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import type * as identity from '../platform/workspace-identity.ts'
import type * as comments from './comment-draft-store.ts'
import type * as issues from './issue-draft-store.ts'
import type * as counts from './quick-create-store.ts'
import type * as sentTexts from './sent-texts.ts'
import type * as keepers from './unsaved-text-keeper.ts'
import type * as texts from './unsaved-text-store.ts'

/** The parts that each window has separately. */
interface Page {
  frame: HTMLIFrameElement
  comments: ReturnType<(typeof comments)['useCommentDraftStore']['getState']>
  drafts: () => Record<string, string>
  entry: (key: string) => comments.CommentDraft | undefined
  issue: ReturnType<(typeof issues)['useIssueDraftStore']['getState']>
  title: () => string
  actorCounts: () => Readonly<Record<string, number>>
  /** Begins to edit the description of an issue, and returns the keeper of its unsaved text. */
  edit: (issueId: string) => keepers.UnsavedTextKeeper
  /** Returns the unsaved descriptions of an issue that were left by closed windows. */
  left: (issueId: string) => Promise<string[]>
  switchTo: (slug: string | null) => Promise<void>
  /** Returns a function that adds a paragraph to a comment of the workspace that is shown now. */
  appendLater: (key: string) => (markdown: string) => void
  send: (typeof sentTexts)['sendTextOnce']
}

const open: HTMLIFrameElement[] = []

/**
 * Opens a real page in a frame. It shares only the storage with the others, and receives the browser's storage events.
 */
async function openWindow(slug = 'acme'): Promise<Page> {
  const frame = document.createElement('iframe')
  open.push(frame)
  document.body.append(frame)
  const load = async <Module>(path: string): Promise<Module> => {
    const page = frame.contentWindow as unknown as typeof globalThis
    return (await page.eval(`import('/packages/core/src/${path}')`)) as Module
  }
  const { setCurrentWorkspace } = await load<typeof identity>('platform/workspace-identity.ts')
  // Pages load most stores only when they are needed, so a store can read its drafts while its module is still loading.
  setCurrentWorkspace(slug, slug)
  await Promise.resolve()
  const { useCommentDraftStore } = await load<typeof comments>('drafts/comment-draft-store.ts')
  const { useIssueDraftStore } = await load<typeof issues>('drafts/issue-draft-store.ts')
  const { useQuickCreateStore } = await load<typeof counts>('drafts/quick-create-store.ts')
  const { sendTextOnce } = await load<typeof sentTexts>('drafts/sent-texts.ts')
  const { UnsavedTextKeeper } = await load<typeof keepers>('drafts/unsaved-text-keeper.ts')
  const { leftTextsOf } = await load<typeof texts>('drafts/unsaved-text-store.ts')
  const page: Page = {
    frame,
    comments: useCommentDraftStore.getState(),
    drafts: () =>
      Object.fromEntries(
        Object.entries(useCommentDraftStore.getState().drafts).map(([key, { content }]) => [key, content]),
      ),
    entry: (key) => useCommentDraftStore.getState().drafts[key],
    issue: useIssueDraftStore.getState(),
    title: () => useIssueDraftStore.getState().draft.manual.title,
    actorCounts: () => useQuickCreateStore.getState().actorCreateCounts,
    edit: (issueId) => new UnsavedTextKeeper('description', issueId),
    left: async (issueId) => (await leftTextsOf('description', issueId)).map(({ text }) => text),
    async switchTo(next) {
      setCurrentWorkspace(next, next)
      await Promise.resolve()
    },
    appendLater(key) {
      const getDrafts = useCommentDraftStore.here()
      return (markdown) => getDrafts().appendToDraftContent(key, markdown)
    },
    send: sendTextOnce,
  }
  await page.switchTo(slug)
  return page
}

/** Removing the frame triggers the same unload events as closing a window. */
const close = ({ frame }: Page) => frame.remove()

beforeEach(() => localStorage.clear())
afterEach(() => {
  for (const frame of open.splice(0)) frame.remove()
})

it('two windows keep each other’s words', async () => {
  const [one, other] = [await openWindow(), await openWindow()]
  one.comments.setDraft('new:1', 'written here')
  other.comments.setDraft('new:2', 'written there')
  const both = { 'new:1': 'written here', 'new:2': 'written there' }
  await vi.waitFor(() => expect([one.drafts(), other.drafts()]).toEqual([both, both]))

  one.comments.clearDraft('new:1')
  other.comments.setDraft('new:2', 'written there, and more')
  const rest = { 'new:2': 'written there, and more' }
  await vi.waitFor(() => expect([one.drafts(), other.drafts()]).toEqual([rest, rest]))
  expect((await openWindow()).drafts()).toEqual(rest)
})

it('words come back that another window wrote over, because it had not heard of them yet', async () => {
  const place = 'quorvel_comment_drafts:acme'
  const page = await openWindow()
  page.comments.setDraft('new:1', 'first')
  await vi.waitFor(() => expect(localStorage.getItem(place)).toContain('first'))
  const before = localStorage.getItem(place)!
  page.comments.setDraft('new:2', 'second')
  await vi.waitFor(() => expect(localStorage.getItem(place)).toContain('second'))
  localStorage.setItem(place, before)
  await vi.waitFor(() => expect(localStorage.getItem(place)).toContain('second'))
})

it('reads what any build has stored, without what can’t be used', async () => {
  const days = (count: number) => Date.now() - count * 24 * 60 * 60 * 1000
  const file = { id: 'f', filename: 'plan.pdf', url: '/f' }
  const note = { id: 'a', sourceCommentId: 'c', sourceActorName: 'Ann', quote: 'q', start: 0, prefix: '', suffix: '' }
  const drafts = {
    'new:old': { content: 'Long ago', updatedAt: days(31) },
    'new:undated': { content: 'Some time' },
    'new:broken': { content: 'Words', attachments: 'none', annotations: [note, null], updatedAt: days(29) },
    'new:lost': { content: '', attachments: [{ clientUploadId: 'u', status: 'uploading' }], updatedAt: days(0) },
    'reply:1:c': { content: '', attachments: [file], annotations: [{ ...note, note: 'Why?' }], updatedAt: days(0) },
  }
  localStorage.setItem('quorvel_comment_drafts:acme', JSON.stringify({ state: { drafts } }))
  localStorage.setItem('quorvel_issue_draft:acme', JSON.stringify({ state: { draft: { title: 'Old form' } } }))
  const actorCreateCounts = { 'agent:fern': 2, 'agent:lost': 'many' }
  localStorage.setItem('quorvel_quick_create:acme', JSON.stringify({ state: { actorCreateCounts } }))
  const page = await openWindow()
  expect(page.actorCounts()).toEqual({ 'agent:fern': 2 })
  expect(page.drafts()).toEqual({ 'new:broken': 'Words', 'reply:1:c': '' })
  expect(page.comments.getAttachments('reply:1:c')).toMatchObject([file])
  expect(page.entry('reply:1:c')?.replyTarget).toEqual({ commentId: 'c', actorName: 'Ann' })
  expect(page.title()).toBe('Old form')
  page.comments.setDraft('new:1', 'Today')
  await vi.waitFor(() => expect(localStorage.getItem('quorvel_comment_drafts:acme')).toContain('Today'))
  expect(localStorage.getItem('quorvel_comment_drafts:acme')).not.toContain('Long ago')
})

it('a window that is closed at once has lost nothing, and one that is open shows what was written last', async () => {
  const [one, other] = [await openWindow(), await openWindow()]
  one.issue.setManual({ title: 'The door squeaks' })
  close(one)
  await vi.waitFor(() => expect(other.title()).toBe('The door squeaks'))
  other.issue.beginIsolatedDraft()
  other.issue.setManual({ title: 'Made for them' })
  close(other)
  expect((await openWindow()).title()).toBe('The door squeaks')
})

it('a text exists once if its window closes before the response, and is sent again', async () => {
  const stored: { id: string; created_at: string }[] = []
  const store = () => {
    const text = { id: `c${stored.length}`, created_at: new Date().toISOString() }
    stored.push(text)
    return text
  }
  const record = { key: 'comment 1 On my way', findSame: async () => stored }
  const page = await openWindow()
  const isSent = Promise.withResolvers<void>()
  void page.send({
    ...record,
    send() {
      store()
      isSent.resolve()
      return new Promise<never>(() => {})
    },
  })
  await isSent.promise
  close(page)

  const next = await openWindow()
  const sendAgain = () => next.send({ ...record, send: async () => store() })
  expect(await sendAgain()).toMatchObject({ id: 'c0' })
  // The same words, written anew.
  expect(await sendAgain()).toMatchObject({ id: 'c1' })
})

it('words typed right before a switch stay in their workspace', async () => {
  const page = await openWindow()
  page.comments.setDraft('new:1', 'for acme')
  await page.switchTo('other')
  expect(page.drafts()).toEqual({})
  page.comments.setDraft('new:1', 'for the other one')
  await page.switchTo('acme')
  expect(page.drafts()).toEqual({ 'new:1': 'for acme' })
})

it('a response that arrives after a switch changes the draft of its own workspace, also in other windows', async () => {
  const [page, other] = [await openWindow(), await openWindow()]
  page.comments.setDraft('new:1', 'for acme')
  const append = page.appendLater('new:1')
  await page.switchTo('other')
  append('a file')
  expect(page.drafts()).toEqual({})
  await vi.waitFor(() => expect(other.drafts()).toEqual({ 'new:1': 'for acme\n\na file' }))
  other.comments.clearDraft('new:1')
  await vi.waitFor(() => expect(localStorage.getItem('quorvel_comment_drafts:acme')).not.toContain('a file'))
  await page.switchTo('acme')
  expect(page.drafts()).toEqual({})
})

it('a window that saves a draft keeps the files that another window is uploading to other drafts', async () => {
  const stored = () => localStorage.getItem('quorvel_comment_drafts:acme')
  const [uploading, other] = [await openWindow(), await openWindow()]
  const upload = { status: 'uploading', size: 1 } as const
  uploading.comments.setDraft('new:1', 'with a file')
  uploading.comments.addUpload('new:1', { ...upload, clientUploadId: 'a', filename: 'plan.pdf' })
  uploading.comments.addUpload('new:2', { ...upload, clientUploadId: 'b', filename: 'only-a-file.pdf' })
  await uploading.switchTo('other')
  await vi.waitFor(() => expect(other.drafts()).toEqual({ 'new:1': 'with a file' }))

  other.comments.setDraft('new:3', 'typed')
  await vi.waitFor(() => expect(stored()).toContain('typed'))
  expect(stored()).toMatch(/plan\.pdf.*only-a-file\.pdf/)

  const append = other.appendLater('new:3')
  await other.switchTo('other')
  append('late')
  expect(stored()).toContain('late')
  expect(stored()).toMatch(/plan\.pdf.*only-a-file\.pdf/)
})

it('a sign-out in one window leaves no words in the others', async () => {
  const page = await openWindow()
  page.comments.setDraft('new:1', 'mine')
  await vi.waitFor(() => expect(localStorage).toHaveLength(1))
  localStorage.clear()
  await vi.waitFor(() => expect(page.drafts()).toEqual({}))
  close(page)
  expect(localStorage).toHaveLength(0)
})

it('a text that two windows edit offline is left by both, newest first, and only once they are closed', async () => {
  const [one, other, reader] = [await openWindow(), await openWindow(), await openWindow()]
  const [mine, yours] = [one.edit('1'), other.edit('1')]
  for (const text of ['a', 'ab']) {
    mine.keep({ text, base: '' })
    yours.keep({ text: `${text}!`, base: '' })
  }
  await vi.waitFor(() => expect(localStorage.getItem('quorvel_issue_text_drafts:acme')).toContain('ab!'))
  expect(await reader.left('1')).toEqual([])
  close(one)
  await vi.waitFor(async () => expect(await reader.left('1')).toEqual(['ab']))
  close(other)
  await vi.waitFor(async () => expect((await reader.left('1')).toSorted()).toEqual(['ab', 'ab!']))
})

it('a text whose save ends after a switch leaves no draft in its workspace', async () => {
  const page = await openWindow()
  const text = page.edit('1')
  text.keep({ text: 'for acme', base: '' })
  await page.switchTo('other')
  text.drop()
  await page.switchTo('acme')
  expect(await page.left('1')).toEqual([])
})
