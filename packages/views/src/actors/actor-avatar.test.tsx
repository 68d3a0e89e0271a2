import { workspaceKeys } from '@quorvel/core/workspace/keys.ts'
import type { ReactNode } from 'react'
import { page, userEvent } from 'vitest/browser'
import { beforeEach, expect, it } from 'vitest'
import { render } from 'vitest-browser-react'
import { signInAs } from '../testing/sign-in-as.ts'
import { testCache } from '../testing/test-cache.ts'
import { ActorProfileLinks } from './actor-avatar-profile-link.tsx'
import { ActorAvatar, type ActorAvatarProps } from './actor-avatar.tsx'
import { InWindow, makeAgent, makeMember, makeSquad, serveDirectory, went } from './actors.test-support.tsx'

const directory = {
  agents: [makeAgent('fox', { name: 'Fox' })],
  members: [makeMember('ann', { name: 'Ann Marie Lee', avatar_url: 'emoji:🦊' })],
  squads: [makeSquad('crew', { name: 'Crew' })],
}

let server: ReturnType<typeof serveDirectory>
beforeEach(() => {
  went.mockReset()
  server = serveDirectory(directory)
  signInAs('ann')
})

async function show(children: ReactNode) {
  const client = testCache()
  for (const kind of ['agents', 'members', 'squads'] as const)
    client.setQueryData(workspaceKeys[kind]('acme'), directory[kind])
  return (await render(<InWindow client={client}>{children}</InWindow>)).container
}
const mark = (container: Element) => container.querySelector<HTMLElement>('[data-qv=avatar]')!

it.each<[string, ActorAvatarProps, { text: string; link: boolean; card: boolean }]>([
  ['a person', { actorType: 'member', actorId: 'ann' }, { text: '🦊', link: true, card: true }],
  [
    'a person without a picture',
    { actorType: 'member', actorId: 'ann', avatarUrl: null },
    { text: 'AM', link: true, card: true },
  ],
  ['an agent', { actorType: 'agent', actorId: 'fox' }, { text: '', link: true, card: true }],
  ['the product', { actorType: 'system', actorId: '', profileLink: true }, { text: '', link: false, card: false }],
  [
    'somebody who has left, as they were',
    { actorType: 'member', actorId: 'bob', name: 'Bob Ray', profileRequiresDirectoryEntry: true },
    { text: 'BR', link: false, card: false },
  ],
  ['somebody unknown', { actorType: 'squad', actorId: 'x', profileLink: false }, { text: '', link: false, card: true }],
])('%s', async (_who, props, { text, link, card }) => {
  const container = await show(<ActorAvatar enableHoverCard {...props} />)
  expect(mark(container).textContent).toBe(text)
  expect([container.querySelector('[role=link]') !== null, container.querySelector('[tabindex="0"]') !== null]).toEqual(
    [link, card],
  )
})

it.each([
  ['/files/a.png', () => `${location.origin}/files/a.png`],
  ['https://pictures.example/a.png', () => 'https://pictures.example/a.png'],
])('loads the stored picture %s', async (avatarUrl, address) => {
  const container = await show(<ActorAvatar actorType="member" actorId="bob" avatarUrl={avatarUrl} />)
  expect(container.querySelector('img')!.src).toBe(address())
})

it('shows the initials for a picture that fails, and tries it again after another one', async () => {
  const client = testCache()
  const drawn = (avatarUrl: string) => (
    <InWindow client={client}>
      <ActorAvatar actorType="member" actorId="bob" name="Bob Ray" avatarUrl={avatarUrl} />
    </InWindow>
  )
  const { container, rerender } = await render(drawn('data:,broken'))
  await expect.poll(() => mark(container).textContent).toBe('BR')
  await rerender(drawn('emoji:🦊'))
  await rerender(drawn('data:,broken'))
  expect(container.querySelector('img')).not.toBeNull()
})

it.each<[string, MouseEventInit, string[]]>([
  ['a click', {}, ['push']],
  ['a click for a new tab', { metaKey: true }, ['background']],
  ['the middle button', { button: 1 }, ['background']],
  ['the right button', { button: 2 }, []],
])('%s opens the page of the actor, not the row behind', async (_how, init, how) => {
  const container = await show(
    <div onClick={() => went('row', '')} onAuxClick={() => init.button === 1 && went('row', '')} role="presentation">
      <ActorAvatar actorType="agent" actorId="fox" />
    </div>,
  )
  const type = init.button ? 'auxclick' : 'click'
  mark(container).dispatchEvent(new MouseEvent(type, { bubbles: true, cancelable: true, ...init }))
  expect(went.mock.calls).toEqual(how.map((way) => [way, '/acme/agents/fox']))
})

it('is no link for a guest, who still gets the card', async () => {
  const client = testCache()
  client.setQueryData(workspaceKeys.members('acme'), [makeMember('ann', { role: 'guest' })])
  const { container } = await render(
    <InWindow client={client}>
      <ActorProfileLinks>
        <ActorAvatar actorType="agent" actorId="fox" enableHoverCard />
      </ActorProfileLinks>
    </InWindow>,
  )
  expect(container.querySelector('[role=link]')).toBeNull()
  await userEvent.hover(mark(container))
  await expect.element(page.getByText('Fox', { exact: true })).toBeVisible()
  await expect.element(page.getByText('Settings')).not.toBeInTheDocument()
})

it('leaves its clicks to the button, option or menu item around it', async () => {
  const container = await show(
    <div role="menuitem" tabIndex={-1} onClick={() => went('item', '')} onKeyDown={() => {}}>
      <ActorAvatar actorType="agent" actorId="fox" />
    </div>,
  )
  mark(container).click()
  mark(container).dispatchEvent(new MouseEvent('auxclick', { bubbles: true, button: 1 }))
  expect(went.mock.calls).toEqual([['item', '']])
})

it('its card opens under a resting pointer and by keyboard, asks for its lists only then, and keeps its clicks', async () => {
  await show(
    <div onClick={() => went('row', '')} role="presentation">
      <a href="#row">
        <ActorAvatar actorType="squad" actorId="crew" enableHoverCard />
      </a>
      <ActorAvatar actorType="agent" actorId="fox" enableHoverCard profileLink={false} />
    </div>,
  )
  expect(server.listRuntimes).not.toHaveBeenCalled()
  const card = page.getByText('Unknown runtime')
  await userEvent.keyboard('{Tab}{Tab}')
  expect(document.activeElement!.querySelector('[data-type=agent]')).not.toBeNull()
  await expect.element(card).toBeVisible()
  expect(server.listRuntimes).toHaveBeenCalledTimes(1)
  await card.click()
  expect(went).not.toHaveBeenCalled()
  await userEvent.keyboard('{Escape}')
  await expect.element(card).not.toBeInTheDocument()

  await userEvent.hover(page.getByRole('img', { name: 'Crew' }))
  await expect.element(page.getByRole('link', { name: 'Open' })).toBeInTheDocument()
})

it('is read once where its name stands beside it, but still names a link or a card around it', async () => {
  const fox = { actorType: 'agent', actorId: 'fox' } as const
  await show(
    <>
      <button type="button">
        <ActorAvatar {...fox} enableHoverCard showStatusDot={false} profileLink={false} />
        <span>Fox</span>
      </button>
      <button type="button">
        <ActorAvatar {...fox} profileLink={false} /> <span>Review</span>
      </button>
      <p>
        <ActorAvatar {...fox} />
        <span>Fox</span>
      </p>
    </>,
  )
  const buttons = page.getByRole('button')
  await expect.element(buttons.first()).toHaveAccessibleName('Fox')
  await expect.element(buttons.nth(1)).toHaveAccessibleName('Fox Review')
  await expect.element(page.getByRole('link')).toHaveAccessibleName('Fox')
})
