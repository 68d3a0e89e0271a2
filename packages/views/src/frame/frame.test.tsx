import { useChatStore } from '@quorvel/core/chat/chat-store.ts'
import { SidebarProvider } from '@quorvel/ui/components/sidebar.tsx'
import '@quorvel/ui/styles.css'
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest'
import { page, userEvent, type Locator } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import type { NavigationAdapter } from '../navigation/navigation-adapter.ts'
import { NavigationPendingContext } from '../navigation/navigation-context.tsx'
import { SearchCommand } from '../search/search-command.tsx'
import { SettingsPage } from '../settings/screens/settings.tsx'
import { AppShellProvider, useAppShell } from '../layout/app-shell/app-shell.tsx'
import { FrameHarness, serveFrame } from './frame.test-support.tsx'
import KeyboardShortcutsModal from './dialogs/keyboard-shortcuts.tsx'
import { GlobalShortcuts } from './global-shortcuts/global-shortcuts.tsx'
import { AppRail } from './rail/app-rail.tsx'
import { useRailOrderStore } from './rail/rail-order.ts'
import { NavigationProgress } from './space-panel/navigation-progress.tsx'
import { SpacePanel } from './space-panel/space-panel.tsx'

beforeEach(async () => {
  localStorage.clear()
  useRailOrderStore.setState({ order: null })
  await page.viewport(1200, 800)
})

async function show(navigation: Partial<NavigationAdapter> = {}) {
  await render(
    <FrameHarness navigation={navigation}>
      <SidebarProvider className="h-dvh">
        <AppShellProvider>
          <AppRail />
          <div className="relative flex flex-1">
            <SpacePanel />
          </div>
        </AppShellProvider>
      </SidebarProvider>
    </FrameHarness>,
  )
  await expect.element(page.getByRole('button', { name: 'Switch workspace' })).toBeVisible()
}

const isAt = (path: string) => expect.element(page.getByTestId('window')).toHaveAttribute('data-at', path)
const link = (name: string) => page.getByRole('link', { name, exact: true })
const space = (id: string) => page.elementLocator(document.querySelector(`[data-space=${id}]`)!)
const column = () => document.querySelector<HTMLElement>('[data-slot=space-panel]')!

/** Moves the pointer in several steps, because a drag doesn't start with a single event. */
function drag(target: Element, x: number, y: number, { drop = true } = {}): void {
  const box = target.getBoundingClientRect()
  const [startX, startY] = [box.left + box.width / 2, box.top + box.height / 2]
  const fire = (on: EventTarget, type: string, part: number) =>
    on.dispatchEvent(
      new PointerEvent(type, {
        clientX: startX + x * part,
        clientY: startY + y * part,
        pointerId: 1,
        pointerType: 'mouse',
        isPrimary: true,
        button: 0,
        buttons: type === 'pointerup' ? 0 : 1,
        bubbles: true,
        cancelable: true,
      }),
    )
  fire(target, 'pointerdown', 0)
  for (const part of [0.25, 0.5, 0.75, 1]) fire(document, 'pointermove', part)
  if (drop) fire(document, 'pointerup', 1)
}

it('returns to where one was in a space, and from inside it to its start', async () => {
  serveFrame()
  await show()
  await space('team').click()
  await link('Runtimes').click()
  await space('work').click()
  await isAt('/home/issues')
  await space('team').click()
  await isAt('/home/runtimes')
  await space('team').click()
  await isAt('/home/agents')
})

it('leaves its own texts out when everything on the page is selected', async () => {
  serveFrame()
  await show()
  document.execCommand('selectAll')
  expect(getSelection()!.toString().trim()).toBe('')
})

it('moves a space by drag, and the drop follows no link', async () => {
  serveFrame()
  await show()
  await userEvent.dragAndDrop(space('work'), space('chat'))
  await expect.poll(() => useRailOrderStore.getState().order).toEqual(['team', 'chat', 'work', 'docs', 'autopilots'])
  await isAt('/home/issues')
  await space('team').click()
  await isAt('/home/agents')
})

it('shows a guest the same panel everywhere, no spaces and no way to make an issue', async () => {
  serveFrame({ role: 'guest' })
  await show({ pathname: '/home/agents' })
  await expect.element(page.getByText('Shared projects')).toBeVisible()
  await expect.element(page.getByRole('button', { name: 'New issue' })).not.toBeInTheDocument()
  expect(document.querySelector('[data-space]')).toBeNull()
  await expect.element(link('Settings')).toBeVisible()
  await expect.element(page.getByRole('button', { name: 'Search' })).toBeVisible()
})

it('lists the shortcuts that a guest can use', async () => {
  serveFrame({ role: 'guest' })
  await render(
    <FrameHarness>
      <KeyboardShortcutsModal open onClose={() => {}} onOpenChangeComplete={() => {}} />
    </FrameHarness>,
  )
  await expect.element(page.getByText('Write a comment', { exact: true })).toBeVisible()
  await expect.element(page.getByText('Create issue', { exact: true })).not.toBeInTheDocument()
})

it('closes the palette when the shortcut of the chat is pressed in it', async () => {
  serveFrame()
  await render(
    <FrameHarness>
      <GlobalShortcuts />
      <SearchCommand />
    </FrameHarness>,
  )
  await userEvent.keyboard('{Control>}k{/Control}')
  await expect.element(page.getByRole('combobox')).toHaveFocus()
  await userEvent.keyboard('{Control>}j{/Control}')
  await expect.element(page.getByRole('combobox')).not.toBeInTheDocument()
  expect(useChatStore.getState()?.isOpen).toBe(true)
})

it('opens no chat behind a dialog', async () => {
  serveFrame()
  await render(
    <FrameHarness>
      <GlobalShortcuts />
      <KeyboardShortcutsModal open onClose={() => {}} onOpenChangeComplete={() => {}} />
    </FrameHarness>,
  )
  useChatStore.getState()?.setOpen(false)
  await expect.element(page.getByRole('dialog')).toBeVisible()
  await userEvent.keyboard('{Control>}j{/Control}')
  expect(useChatStore.getState()?.isOpen).toBe(false)
})

it('shows the whole name of each shortcut when the text is large', async () => {
  document.documentElement.style.setProperty('--font-scale', '1.6')
  onTestFinished(() => void document.documentElement.style.removeProperty('--font-scale'))
  serveFrame()
  await render(
    <FrameHarness>
      <KeyboardShortcutsModal open onClose={() => {}} onOpenChangeComplete={() => {}} />
    </FrameHarness>,
  )
  await expect.element(page.getByText('Write a comment', { exact: true })).toBeVisible()
  const names = [...document.querySelectorAll('[role=dialog] li > span:first-child')]
  expect(names.filter((name) => name.scrollWidth > name.clientWidth).map((name) => name.textContent)).toEqual([])
})

it('sizes the panel by its edge, folds it by a click there, and forgets a drag that was broken off', async () => {
  serveFrame()
  await show()
  const edge = () => document.querySelector('[data-slot=space-panel-resize]')!
  const width = () => Math.round(column().getBoundingClientRect().width)
  expect(width()).toBe(264)
  drag(edge(), 60, 0)
  await expect.poll(width).toBe(324)
  drag(edge(), 900, 0)
  await expect.poll(width).toBe(400)

  drag(edge(), -80, 0, { drop: false })
  expect(width()).toBe(320)
  window.dispatchEvent(new Event('blur'))
  await expect.poll(width).toBe(400)
  expect(document.documentElement.dataset['sidebarResizing']).toBeUndefined()

  await page.elementLocator(edge()).click()
  await expect.poll(width).toBe(0)
  expect(column().inert).toBe(true)
  expect(document.documentElement.classList.contains('is-sidebar-collapsed')).toBe(true)
})

it('lists the issues with news except those put off, and reads the projects as all screens do', async () => {
  const notification = { type: 'new_comment', read: false, archived: false }
  const listProjects = vi.fn(async () => ({ projects: [], total: 0 }))
  Object.assign(serveFrame(), {
    listProjects,
    listInbox: async () => [
      { ...notification, id: 'n1', issue_id: 'a', issue_title: 'Put off', created_at: '2026-01-01T00:00:00Z' },
      {
        ...notification,
        id: 'n2',
        issue_id: 'a',
        issue_title: 'Put off',
        created_at: '2026-01-02T00:00:00Z',
        snoozed_until: '2999-01-01T00:00:00Z',
      },
      { ...notification, id: 'n3', issue_id: 'b', issue_title: 'News', created_at: '2026-01-01T00:00:00Z' },
    ],
  })
  await show()
  await expect.element(link('News')).toBeVisible()
  await expect.element(link('Put off')).not.toBeInTheDocument()
  expect(listProjects.mock.calls).toEqual([[{ include_archived: true }]])
})

it('folds the list of the settings as it does a panel', async () => {
  serveFrame()
  const extra = { value: 'extra', label: 'Extra', icon: () => null, content: 'Its page' }
  await render(
    <FrameHarness at="/home/settings?tab=extra">
      <SidebarProvider className="h-dvh">
        <AppShellProvider>
          <SettingsPage extraDeviceTabs={[extra as never]} />
        </AppShellProvider>
      </SidebarProvider>
    </FrameHarness>,
  )
  await expect.element(page.getByRole('heading', { name: 'Settings' })).toBeVisible()
  await page.elementLocator(document.querySelector('[data-slot=space-panel-resize]')!).click()
  const width = () => document.querySelector('[data-slot=list-column]')!.clientWidth
  await expect.poll(width).toBe(0)
  await expect.element(page.getByText('Its page')).toBeVisible()
  await page.viewport(600, 800)
  await expect.poll(width).toBeGreaterThan(0)
})

it('shows the list of the settings again when a window in which it was folded becomes wide', async () => {
  await page.viewport(900, 800)
  serveFrame()
  const Toggle = () => <button onClick={useAppShell()?.toggleNav}>Toggle</button>
  await render(
    <FrameHarness at="/home/settings">
      <SidebarProvider className="h-dvh">
        <AppShellProvider>
          <SettingsPage />
          <Toggle />
        </AppShellProvider>
      </SidebarProvider>
    </FrameHarness>,
  )
  const list = () => document.querySelector<HTMLElement>('[data-slot=list-column]')?.dataset['state']
  await expect.poll(list).toBe('expanded')
  await page.getByRole('button', { name: 'Toggle' }).click()
  await expect.poll(list).toBe('collapsed')
  await page.viewport(1200, 800)
  await expect.poll(list).toBe('expanded')
})

it('ends the light of a move that was over before it could be seen', async () => {
  const progress = (isNavigating: boolean) => (
    <NavigationPendingContext value={isNavigating}>
      <NavigationProgress />
    </NavigationPendingContext>
  )
  const { rerender, container } = await render(progress(true))
  await rerender(progress(false))
  await expect.poll(() => container.querySelector('.animate-nav-progress-sweep')).toBeNull()
})

it('previews a space while the panel is folded', async () => {
  serveFrame()
  await show()
  await page.elementLocator(document.querySelector('[data-slot=space-panel-resize]')!).click()
  await space('team').hover()
  await expect.element(page.getByRole('heading', { name: 'Team' })).toBeVisible()
  await link('Runtimes').click()
  await isAt('/home/runtimes')
  await expect.poll(() => document.querySelector('[data-slot=space-panel-peek]')).toBeNull()
})

it('switches workspaces, pins them without closing the menu, and opens them in windows of their own', async () => {
  const server = serveFrame()
  const openWorkspaceInNewWindow = vi.fn<(slug: string) => void>()
  await show({ openWorkspaceInNewWindow, workspacesInOtherWindows: () => [] })
  const open = () => page.getByRole('button', { name: 'Switch workspace' }).click()
  const row = (name: string): Locator => page.getByRole('menuitem', { name: new RegExp(`^${name}`) })

  await open()
  await row('CLUB').hover()
  await row('CLUB').getByRole('button', { name: 'Pin workspace' }).click()
  expect(server.setWorkspacePinned).toHaveBeenCalledWith('club', true)
  await row('CLUB').click({ modifiers: ['Shift'], position: { x: 40, y: 10 } })
  expect(openWorkspaceInNewWindow).toHaveBeenCalledWith('club')
  await isAt('/home/issues')

  await open()
  await row('CLUB').click({ position: { x: 40, y: 10 } })
  await isAt('/club/issues')
})

it('marks a workspace that another window shows, which a click then brings forward', async () => {
  serveFrame()
  const openWorkspaceInNewWindow = vi.fn<(slug: string) => void>()
  await show({ openWorkspaceInNewWindow, workspacesInOtherWindows: () => ['club'] })
  await page.getByRole('button', { name: 'Switch workspace' }).click()
  await expect.element(page.getByText('In another window')).toBeVisible()
  await expect.element(page.getByRole('button', { name: 'Open in new window' })).not.toBeInTheDocument()
})

it('holds rail and panel in a sheet when the window is narrow', async () => {
  serveFrame()
  const { CompactNavSheet } = await import('./space-panel/compact-nav-sheet.tsx')
  const { CollapsedNavTrigger } = await import('../layout/app-shell/collapsed-nav-trigger.tsx')
  await page.viewport(600, 800)
  await render(
    <FrameHarness at="/home/issues?view=mine">
      <SidebarProvider>
        <AppShellProvider>
          <CollapsedNavTrigger />
          <CompactNavSheet />
        </AppShellProvider>
      </SidebarProvider>
    </FrameHarness>,
  )
  for (const [name, url] of [
    ['All issues', '/home/issues'],
    ['All views', '/home/views'],
  ] as const) {
    await page.getByRole('button', { name: 'Show or hide sidebar' }).click()
    await page.getByRole('dialog').getByRole('link', { name }).click()
    await isAt(url)
    await expect.element(page.getByRole('dialog')).not.toBeInTheDocument()
  }
})
