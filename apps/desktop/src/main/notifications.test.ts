/*
 * Runs the notification handlers against a fake Electron and a fake message channel, and checks
 * who gets a notification and where its click leads. Registration puts the handlers into a shared
 * map, `ask` calls the one that shows, and each fake notification records itself so that a test
 * can click it.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { NotificationGate } from './notification-gate.ts'
import { registerNotifications } from './notifications.ts'

/**
 * Vitest moves the mocks above the imports, so the state that they use has to be hoisted as well.
 */
const far = vi.hoisted(() => ({
  heard: new Map<string, (value: unknown, sender: { window: object }) => void>(),
  shown: [] as { click(): void; title: string }[],
  foreground: false,
}))
vi.mock('./page-door.ts', () => ({ hear: far.heard.set.bind(far.heard), sendToLiveRenderer() {} }))
vi.mock('./window-foreground.ts', () => ({ anyWindowForeground: () => far.foreground }))
vi.mock('electron', () => ({
  app: {},
  Notification: class {
    static isSupported = () => true
    listeners = new Map<string, () => void>()
    title: string
    constructor({ title }: { title: string }) {
      this.title = title
    }
    on(event: string, listener: () => void) {
      this.listeners.set(event, listener)
    }
    show() {
      far.shown.push(this)
    }
    click() {
      this.listeners.get('click')?.()
    }
  },
}))

const [here, there, stranger] = [{}, {}, {}]
const opened = vi.fn<(...values: unknown[]) => void>()
let generation = 0
// Registering again replaces the handlers and brings a new gate, so ids from one test can't
// suppress a notification in the next.
beforeEach(() => {
  far.shown.length = 0
  opened.mockClear()
  registerNotifications({
    notificationGate: new NotificationGate(),
    isMainWindow: () => true,
    isOnCurrentAccount: (window) => window !== stranger,
    authSessionGeneration: () => generation,
    findByWorkspace: (slug) => (slug === 'there' ? (there as never) : undefined),
    dispatchToMainRenderer: opened,
  })
})
const ask = (itemId: string, window = here, slug = 'there') =>
  far.heard.get('notification:show')!({ slug, itemId, title: itemId, body: '', issueKey: 'ABC-1' }, { window })

it('shows one notification for all windows of the account', () => {
  // This request must be refused before it reaches the gate. Otherwise it would use up the id, and
  // the next request would show nothing.
  ask('one', stranger)
  expect(far.shown).toEqual([])
  ask('one', here)
  ask('one', there)
  expect(far.shown.map(({ title }) => title)).toEqual(['one'])
})

it('opens a clicked item where its workspace is shown, unless the account has changed', () => {
  ask('shown')
  ask('elsewhere', here, 'elsewhere')
  for (const notification of far.shown) notification.click()
  expect(opened.mock.calls).toEqual([
    ['inbox:open', { slug: 'there', itemId: 'shown', issueKey: 'ABC-1' }, there],
    ['inbox:open', { slug: 'elsewhere', itemId: 'elsewhere', issueKey: 'ABC-1' }, undefined],
  ])
  opened.mockClear()
  ask('late')
  // The notification was shown in generation 0 and is clicked in generation 1, so the click must
  // be dropped.
  generation++
  far.shown.at(-1)!.click()
  expect(opened).not.toHaveBeenCalled()
})
