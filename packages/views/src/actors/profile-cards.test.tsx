import type { ReactNode } from 'react'
import { expect, it } from 'vitest'
import { render } from 'vitest-browser-react'
import { AgentLivePeekCard } from '../agents/components/agent-live-peek-card.tsx'
import { AgentProfileCard } from '../agents/components/agent-profile-card.tsx'
import { MemberProfileCard } from '../members/member-profile-card.tsx'
import { SquadProfileCard } from '../squads/components/squad-profile-card.tsx'
import { signInAs } from '../testing/sign-in-as.ts'
import { testCache } from '../testing/test-cache.ts'
import {
  InWindow,
  makeAgent,
  makeMember,
  makeSquad,
  makeTask,
  serveDirectory,
  type Directory,
} from './actors.test-support.tsx'

const skills = ['a1', 'b2', 'c3', 'd4', 'e5'].map((name) => ({ id: name, name }))
const minutesAgo = (minutes: number) => new Date(Date.now() - minutes * 60_000).toISOString()

it.each<{ of: string; directory: Directory; card: ReactNode; shows: string[]; hides: string[]; links: string[] }>([
  {
    of: 'an agent at work',
    directory: {
      agents: [
        makeAgent('fox', {
          model: ' ',
          thinking_level: ' high ',
          skills,
          owner_id: 'gone',
          runtime_availability: 'unstable',
        }),
      ],
    },
    card: <AgentProfileCard agentId="fox" />,
    shows: ['Recently lost', 'Unknown runtime', 'Runtime default', 'high', 'c3', '+2', 'Settings'],
    hides: ['d4', 'Owner', 'Archived'],
    links: ['/acme/agents/fox', '/acme/agents/fox?view=general'],
  },
  {
    of: 'an archived cloud agent',
    directory: {
      agents: [makeAgent('fox', { archived_at: '2026', owner_id: 'ann', runtime_mode: 'cloud' })],
      members: [makeMember('ann')],
    },
    card: <AgentProfileCard agentId="fox" />,
    shows: ['Archived', 'Cloud runtime', 'ann'],
    hides: ['Settings', 'Offline', 'Skills'],
    links: [],
  },
  {
    of: 'an agent that is not there',
    directory: { agents: [makeAgent('owl')] },
    card: <AgentLivePeekCard agentId="fox" />,
    shows: ['This agent is not available.'],
    hides: ['owl'],
    links: [],
  },
  {
    of: 'what an agent does now',
    directory: {
      agents: [makeAgent('fox')],
      tasks: [
        makeTask('fox'),
        makeTask('fox', { issue_id: 'first' }),
        makeTask('fox', { issue_id: 'second' }),
        makeTask('fox', { status: 'completed', completed_at: minutesAgo(90) }),
        makeTask('fox', { status: 'failed', completed_at: minutesAgo(12) }),
        makeTask('owl', { status: 'completed', completed_at: minutesAgo(1) }),
      ],
    },
    card: <AgentLivePeekCard agentId="fox" />,
    shows: ['Working', 'QRV-7', '12 minutes ago', 'Failed'],
    hides: ['Settings'],
    links: ['/acme/issues/QRV-7'],
  },
  {
    of: 'a person with agents',
    directory: {
      members: [makeMember('ann', { role: 'guest' })],
      agents: [
        ...['Owl', 'Fox', 'Bee'].map((name) => makeAgent(name, { owner_id: 'ann' })),
        makeAgent('Old', { owner_id: 'ann', archived_at: '2026' }),
      ],
      runCounts: [{ agent_id: 'Owl', run_count: 2 }],
    },
    card: <MemberProfileCard userId="ann" />,
    shows: ['Member', '3 agents', 'Owl', 'Bee', '1 more'],
    hides: ['Fox', 'Old'],
    links: ['/acme/agents/Owl', '/acme/agents/Bee'],
  },
  {
    of: 'a squad',
    directory: {
      agents: [makeAgent('fox', { name: 'Fox' })],
      members: [makeMember('ann', { name: 'Ann', role: 'admin' })],
      squads: [
        makeSquad('crew', {
          leader_id: 'fox',
          member_count: 10,
          member_preview: [
            { member_type: 'member', member_id: 'ann' },
            { member_type: 'agent', member_id: 'fox' },
            { member_type: 'agent', member_id: '0123456789' },
          ],
        }),
      ],
    },
    card: <SquadProfileCard squadId="crew" />,
    shows: ['Members · 10', 'Ann', 'admin', 'Fox', 'Leader', '01234567', '7 more'],
    hides: ['012345678'],
    links: ['/acme/squads/crew', '/acme/members/ann', '/acme/agents/fox', '/acme/agents/0123456789'],
  },
])('the card of $of', async ({ directory, card, shows, hides, links }) => {
  serveDirectory(directory)
  signInAs('ann')
  const { container } = await render(<InWindow client={testCache()}>{card}</InWindow>)
  await expect.poll(() => shows.filter((text) => !container.textContent.includes(text))).toEqual([])
  expect(hides.filter((text) => container.textContent.includes(text))).toEqual([])
  const paths = [...container.querySelectorAll('a')].map(({ href }) => href.replace('https://team.example', ''))
  expect(paths).toEqual(links)
})
