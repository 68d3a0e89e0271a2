/*
 * Checks two kinds of notices: the noted reasons why notifications were archived automatically,
 * and the browser notifications that a page shows. The second kind runs against a fake
 * `Notification` class that records its instances and can receive real click events.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { AUTO_ARCHIVE_TTL_MS, noteInboxAutoArchive, takeInboxAutoArchiveReason } from './auto-archive-notes.ts'
import { setWebNotificationClickHandler, showWebNotification } from './web-notification.ts'

afterEach(() => vi.unstubAllGlobals())

it('tells once why a notification went, if the user caused it', () => {
  noteInboxAutoArchive({ issue_id: 'old', reason: 'actor_acted' }, 0)
  noteInboxAutoArchive({ issue_id: 'a', reason: 'agent_triggered' }, AUTO_ARCHIVE_TTL_MS)
  noteInboxAutoArchive({ issue_id: 'a', reason: 'issue_status_terminal' }, AUTO_ARCHIVE_TTL_MS + 1)
  noteInboxAutoArchive({ issue_id: 'b', reason: 'by_another_rule' })
  noteInboxAutoArchive({ reason: 'actor_acted' })
  // The later note for `a` wins, and reading it removes it, so the second read gives null. `old`
  // has outlived its time by the last timed note, and `b` gives null because of its reason.
  expect(['old', 'a', 'a', 'b'].map(takeInboxAutoArchiveReason)).toEqual([null, 'issue_status_terminal', null, null])
})

it('shows a page notification where that is allowed, and opens what was clicked', () => {
  const shown: Banner[] = []
  class Banner extends EventTarget {
    static permission = 'denied'
    isOpen = true
    told: object
    constructor(title: string, options: object) {
      super()
      if (title === 'Broken') throw new TypeError('Illegal constructor')
      this.told = { title, ...options }
      shown.push(this)
    }
    close = () => (this.isOpen = false)
  }
  const notice = { slug: 'acme', itemId: 'n', title: 'New', body: 'Text', issueKey: 'i' }
  showWebNotification(notice)
  vi.stubGlobal('Notification', Banner)
  vi.stubGlobal('window', { focus: vi.fn() })
  showWebNotification(notice)
  expect(shown).toEqual([])

  Banner.permission = 'granted'
  const opened = vi.fn()
  setWebNotificationClickHandler(opened)
  // The constructor throws before it records the banner. The error has to be caught inside the
  // call, or the test would end here.
  showWebNotification({ ...notice, title: 'Broken' })
  showWebNotification(notice)
  expect(shown).toMatchObject([{ told: { title: 'New', body: 'Text', tag: 'n' } }])
  shown[0]!.dispatchEvent(new Event('click'))
  expect(window.focus).toHaveBeenCalled()
  expect(shown[0]!.isOpen).toBe(false)
  expect(opened).toHaveBeenCalledWith(notice)
  // `unstubAllGlobals` doesn't reset this handler, so the test has to remove it itself.
  setWebNotificationClickHandler(undefined)
})
