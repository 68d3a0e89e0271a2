/*
 * Browser tests for the two settings tabs, the update notification and `formatUptime`. Each test
 * first puts a fake bridge object on the global scope and then renders, because the components
 * look for it when they mount. `pushes` stands in for the sender of events, so a test decides when
 * one arrives, and `show` wraps the content in the providers for texts and tooltips. The expected
 * texts are the English ones.
 */
import type {
  DaemonAPI,
  DaemonStatus,
  UpdateCheckResult,
  UpdateDownloadState,
  UpdateInfo,
  UpdaterAPI,
} from '@quorvel/core/desktop/bridge.ts'
import { I18nProvider } from '@quorvel/core/i18n/i18n-provider.tsx'
import { loadTexts } from '@quorvel/core/locales/load-texts.ts'
import { Toaster } from '@quorvel/ui/testing/toaster.tsx'
import { TooltipProvider } from '@quorvel/ui/components/tooltip.tsx'
import type { ReactNode } from 'react'
import { expect, it, vi } from 'vitest'
import { render } from 'vitest-browser-react'
import { page } from 'vitest/browser'
import '../app.css'
import { DaemonSettingsTab } from './daemon-settings-tab.tsx'
import { formatUptime } from './daemon-state.ts'
import { UpdateNotification } from './update-notification.tsx'
import { UpdatesSettingsTab } from './updates-settings-tab.tsx'

const texts = await loadTexts('en')
const show = (content: ReactNode) =>
  render(
    <I18nProvider locale="en" resources={texts}>
      <TooltipProvider>{content}</TooltipProvider>
    </I18nProvider>,
  )

/** Creates a fake subscription and the function that sends it a value. */
function pushes<Value>() {
  const listeners = new Set<(value: Value) => void>()
  const subscribe = (listener: (value: Value) => void) => {
    listeners.add(listener)
    // `void` drops the boolean that `delete` returns, so the function can serve directly as the
    // cleanup of an effect.
    return () => void listeners.delete(listener)
  }
  // Reaches only the listeners subscribed at this moment and keeps nothing for later ones, so a
  // test must render before it pushes.
  return { subscribe, push: (value: Value) => listeners.forEach((hear) => hear(value)) }
}

/**
 * Opens the tab with a daemon that has the given status. `more` is spread last and so replaces the
 * defaults. The `Toaster` is needed because a failed save is visible only as a toast.
 */
async function openDaemonTab(status: DaemonStatus, more: Partial<DaemonAPI> = {}) {
  const daemon: Partial<DaemonAPI> = {
    getStatus: async () => status,
    onStatusChange: () => () => {},
    getPrefs: async () => ({ autoStart: true, autoStop: false }),
    isCliInstalled: async () => true,
    ...more,
  }
  vi.stubGlobal('daemonAPI', daemon)
  await show(
    <>
      <DaemonSettingsTab />
      <Toaster />
    </>,
  )
}
/**
 * Reads the value that follows the label with this name. The result is undefined while there is no
 * such label, so a caller can simply retry. It relies on `dt` and `dd` being direct neighbours,
 * with no wrapper element around the value.
 */
const fact = (name: string) => {
  const terms = [...document.querySelectorAll('dt')]
  return terms.find((term) => term.textContent === name)?.nextElementSibling?.textContent
}

it('shows the facts of a daemon, and which ones there are none of', async () => {
  await openDaemonTab({ state: 'running', pid: 71, uptime: '26h0m3.5s', workspaceCount: 0 })
  // The status arrives asynchronously. All rows are drawn from the same status, so once the state
  // is right the others can be read without waiting.
  await vi.waitFor(() => expect(fact('State')).toBe('Running'))
  // Zero workspaces is a known count and must not become a dash. In the uptime, the zero minutes
  // are dropped and the seconds give way to the hours, which leaves "26 hr".
  expect(['Running for', 'PID', 'Workspaces', 'Profile', 'Server'].map(fact)).toEqual([
    '26 hr',
    '71',
    '0',
    'default',
    '—',
  ])
  // Seconds count only if there is no larger unit, and "0s" is less than one second, so nothing is
  // left. "a while" contains no amount with a unit and is returned unchanged.
  expect(['45s', '1h5m', '0s', 'a while'].map((uptime) => formatUptime(uptime, 'en'))).toEqual([
    '45 sec',
    '1 hr 5 min',
    '',
    'a while',
  ])
})

it('leaves a switch where it was when the choice could not be saved', async () => {
  const setPrefs = vi.fn(async () => {
    throw new Error('The disk is full')
  })
  await openDaemonTab({ state: 'stopped' }, { setPrefs })
  const stopsWithQuorvel = page.getByRole('switch', { name: 'Stop when Quorvel quits' })
  await stopsWithQuorvel.click()
  // The toast proves that the save has failed, so the next check can't pass merely because it ran
  // too early.
  await expect.element(page.getByText('The disk is full')).toBeVisible()
  await expect.element(stopsWithQuorvel).not.toBeChecked()
  expect(setPrefs).toHaveBeenCalledExactlyOnceWith({ autoStop: true })
})

it('lets nobody switch a daemon that is run from elsewhere', async () => {
  await openDaemonTab({ state: 'running', externallyManaged: true })
  // This text appears only once the status has arrived. Without the wait, the switches could be
  // examined before they are disabled.
  await expect.element(page.getByText('quorvel daemon stop')).toBeVisible()
  for (const control of page.getByRole('switch').all()) await expect.element(control).toHaveAttribute('data-disabled')
})

const upToDate: UpdateCheckResult = {
  ok: true,
  currentVersion: '1',
  latestVersion: '1',
  available: false,
  downloadState: { status: 'idle' },
}

// `answer` replaces parts of `upToDate`, and `pushed` lists the events that arrive while the check
// is still running.
it.each<{ when: string; answer?: Partial<UpdateCheckResult>; pushed?: UpdateDownloadState[]; shown: string }>([
  { when: 'nothing newer was found', shown: 'This is the latest version.' },
  {
    when: 'an update has been downloaded before',
    answer: { downloadState: { status: 'downloaded', version: '2' } },
    shown: 'Version 2 is ready.',
  },
  {
    when: 'there is no network',
    answer: { ok: false, reason: 'network' },
    shown: 'Could not reach the update server.',
  },
  {
    when: 'the download outruns the answer',
    pushed: [{ status: 'downloading', version: '3' }],
    shown: 'Downloading version 3…',
  },
  {
    when: 'the download fails',
    pushed: [
      { status: 'downloading', version: '3' },
      { status: 'error', reason: 'unknown' },
    ],
    shown: 'Could not download the update.',
  },
])('says after a check, when $when: $shown', async ({ answer, pushed = [], shown }) => {
  const { subscribe, push } = pushes<UpdateDownloadState>()
  const updater: Partial<UpdaterAPI> = {
    onDownloadState: subscribe,
    getDownloadState: async () => ({ status: 'idle' }),
    getPreferences: async () => ({ automaticUpdates: false }),
    async checkForUpdates() {
      // Pushing before the return makes the events overtake the answer. The failure pushed below
      // has already raised the revision to 1, `check` notes that 1, and the first event here makes
      // it 2, so the answer "up to date" is discarded and version 3 stays on screen.
      pushed.forEach(push)
      return { ...upToDate, ...answer } as UpdateCheckResult
    },
  }
  vi.stubGlobal('updater', updater)
  vi.stubGlobal('desktopAPI', { appInfo: { version: '1', os: 'linux' } })
  await show(<UpdatesSettingsTab />)
  // Nobody has asked for a check yet, so this failure must leave the status line empty.
  push({ status: 'error', reason: 'unknown' }) // a background download has failed
  // The switch is on until the preferences have been read, so seeing it off proves that they have
  // arrived.
  await expect.element(page.getByRole('switch')).not.toBeChecked()
  expect(page.getByRole('status').element().textContent).toBe('')
  await page.getByRole('button', { name: 'Check now' }).click()
  await expect.element(page.getByRole('status')).toHaveTextContent(shown)
})

it('tells of each finished update, also after the one before was dismissed', async () => {
  const { subscribe, push } = pushes<UpdateInfo>()
  const installUpdate = vi.fn(async () => {})
  vi.stubGlobal('updater', { onUpdateDownloaded: subscribe, installUpdate })
  await show(<UpdateNotification />)
  push({ version: '2' })
  await expect.element(page.getByText('Version 2 is installed')).toBeVisible()
  await page.getByRole('button', { name: 'Dismiss' }).click()
  await expect.element(page.getByText('Version 2 is installed')).not.toBeInTheDocument()
  push({ version: '3' })
  await expect.element(page.getByText('Version 3 is installed')).toBeVisible()
  await page.getByRole('button', { name: 'Restart now' }).click()
  expect(installUpdate).toHaveBeenCalledOnce()
})
