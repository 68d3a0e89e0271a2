import { expect, it } from 'vitest'
import { AuthSessionCoordinator, parseAuthSessionUserId } from './auth-session-coordinator.ts'

type Report = [window: string, userId: string | null]

/** Replays reports of the signed-in user from the main windows a and b and the issue windows i and j. */
function run(reports: Report[]) {
  const closed: string[] = []
  const open = { a: { name: 'a' }, b: { name: 'b' }, i: { name: 'i' }, j: { name: 'j' } }
  const coordinator = new AuthSessionCoordinator<{ name: string }>(({ name }) => closed.push(name))
  coordinator.registerMainWindow(open.a)
  coordinator.registerMainWindow(open.b)
  coordinator.registerIssueWindow(open.i)
  coordinator.registerIssueWindow(open.j)
  let changed = false
  for (const [name, userId] of reports) {
    const window = open[name as keyof typeof open]
    coordinator.reportIssue(window, userId)
    changed = coordinator.reportMain(window, userId)
  }
  const current = Object.values(open).filter(
    (window) => coordinator.hasActiveMainSession(window) || coordinator.isCurrentIssueSession(window),
  )
  return { closed: closed.toSorted().join(''), changed, current: current.map(({ name }) => name).join('') }
}

const everybody: Report[] = ['a', 'b', 'i', 'j'].map((window) => [window, 'ann'])

it.each<{ when: string; reports: Report[]; closed: string; changed: boolean; current: string }>([
  { when: 'everybody is the same person', reports: everybody, closed: '', changed: false, current: 'abij' },
  { when: 'one signs out', reports: [...everybody, ['a', null]], closed: 'bij', changed: true, current: '' },
  {
    when: 'one signs out twice',
    reports: [...everybody, ['a', null], ['a', null]],
    closed: 'bij',
    changed: false,
    current: '',
  },
  {
    when: 'one becomes another person',
    reports: [...everybody, ['b', 'bob']],
    closed: 'aij',
    changed: true,
    current: 'b',
  },
  {
    when: 'one signs in again',
    reports: [
      ['a', null],
      ['a', 'ann'],
    ],
    closed: 'bij',
    changed: true,
    current: 'a',
  },
  {
    when: 'the first report comes late',
    reports: [
      ['i', 'bob'],
      ['j', 'ann'],
      ['a', 'ann'],
    ],
    closed: 'i',
    changed: false,
    current: 'aj',
  },
  {
    when: 'an issue window loses its session',
    reports: [
      ['a', 'ann'],
      ['i', null],
      ['j', 'bob'],
    ],
    closed: 'ij',
    changed: false,
    current: 'a',
  },
])('$when', ({ when: _when, reports, ...outcome }) => expect(run(reports)).toEqual(outcome))

it.each([
  [null, null],
  [' ann ', 'ann'],
  ['  ', undefined],
  ['x'.repeat(257), undefined],
  [7, undefined],
])('reads the report %j', (value, userId) => expect(parseAuthSessionUserId(value)).toBe(userId))
