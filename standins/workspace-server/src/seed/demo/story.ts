/*
 * Turns a list of described issues into a month of stored history. The code first collects
 * moments, each a time with a deferred action, and writes nothing yet. It then sorts them and
 * plays them one by one with the store's clock set to their time, letting practice runs advance up
 * to each moment before it happens. Actions name issues by number and look up the stored ids while
 * they play, so an issue has to be created before another action can refer to it.
 */
import type { Store } from '../../engine/store.ts'
import { createComment, resolveComment } from '../../issues/edit-comments.ts'
import { createIssue, updateIssue } from '../../issues/edit.ts'
import { issues } from '../../issues/issue.ts'
import { subscribe } from '../../issues/notices.ts'
import { nextStep, playStep } from '../../runs/practice.ts'
import { queueRun } from '../../runs/runs.ts'
import type { Cast } from './cast.ts'
import type { PropertyKey } from './catalog.ts'
import type { DemoIssue } from './issue.ts'
import { firstOfTheMonth, hoursSince } from './older.ts'
import { agents, people, type PersonKey } from './people.ts'
import type { Shelves } from './shelves.ts'

const hour = 3_600_000

/**
 * The time is in milliseconds since 1970. The action is kept as a function because the ids it
 * needs exist only once earlier moments have been played.
 */
interface Moment {
  at: number
  happens: () => void
}

/**
 * Called while a comment is being played, so it finds the runs active at that point of the story,
 * not those left at its end.
 */
const runningOn = (store: Store, issueId: string): string[] =>
  store.db
    .all<{ id: string }>(`SELECT id FROM tasks WHERE issue_id = ? AND status = 'running'`, [issueId])
    .map(({ id }) => id)

/** The statuses that an issue has gone through before its current one. */
const roads: Record<string, string[]> = {
  backlog: [],
  todo: [],
  in_progress: ['in_progress'],
  in_review: ['in_progress', 'in_review'],
  done: ['in_progress', 'in_review', 'done'],
}

/**
 * Creates the issues of the last month. Every creation, comment, move and run is written with its own time and
 * through the regular functions, so that timelines, inboxes and counts are consistent.
 */
export function tellStory(store: Store, story: DemoIssue[], cast: Cast, shelves: Shelves, now: Date): void {
  // Filled by the creation moments and read by the later ones. It is still empty while the moments
  // are being collected.
  const ids = new Map<number, string>()
  const moments: Moment[] = []
  const last = Math.max(...story.map(({ number }) => number))
  /** Returns when an issue was created. The lowest number is thirty days old, the highest three hours. */
  const bornAt = (number: number) =>
    now.getTime() -
    (number < firstOfTheMonth ? hoursSince(number) : 3 + ((last - number) * 715) / (last - firstOfTheMonth)) * hour
  // Gives a calendar day in UTC. Negative numbers lead to days in the past.
  const daysFromNow = (days: number) => new Date(now.getTime() + days * 24 * hour).toISOString().slice(0, 10)

  // The order of the checks matters. A person's key is also a string, so the tester has to be
  // handled before the general case, which would look it up as an option. Numbers and other values
  // that are no strings pass unchanged.
  const valueOf = (key: PropertyKey, value: unknown) => {
    // Dates are given as days from today, and people by their keys.
    if (key === 'promised') return daysFromNow(value as number)
    if (key === 'tester') return `member:${cast.actor(value as PersonKey).id}`
    if (Array.isArray(value)) return value.map((choice: string) => shelves.option(key, choice))
    return typeof value === 'string' ? shelves.option(key, value) : value
  }
  const valuesOf = ({ properties = {} }: DemoIssue) =>
    Object.fromEntries(
      (Object.entries(properties) as [PropertyKey, unknown][]).map(([key, value]) => [
        shelves.properties[key],
        valueOf(key, value),
      ]),
    )

  for (const issue of story) {
    const { number, by, to, run, status } = issue
    const born = bornAt(number)
    const idOf = (of: number) => ids.get(of) ?? ''
    const isAgents = to !== undefined && to in agents
    // A person who is assigned moves the issue along. With an agent or nobody assigned, the
    // reporter does it.
    const mover = to !== undefined && to in people ? (to as PersonKey) : by
    // Moves start no runs of their own, because the runs of the story are queued with their own
    // times below.
    const change = (at: number, input: Record<string, unknown>) =>
      moments.push({ at, happens: () => updateIssue(cast.as(mover), idOf(number), { suppress_run: true, ...input }) })

    moments.push({
      at: born,
      happens() {
        const assignee = to && { assignee_type: cast.actor(to).type, assignee_id: cast.actor(to).id }
        // For an agent's issue that a guest reports, the assignment is made by another user.
        const isHandedOn = isAgents && people[by].role === 'guest'
        const created = createIssue(cast.as(by), {
          title: issue.title,
          ...(issue.text && { description: cast.mention(issue.text) }),
          status: status === 'backlog' ? 'backlog' : 'todo',
          priority: issue.priority ?? 'none',
          ...(!isHandedOn && assignee),
          ...(issue.project && { project_id: shelves.projects[issue.project] }),
          label_ids: (issue.labels ?? []).map((label) => shelves.labels[label]),
          properties: valuesOf(issue),
          ...(issue.start !== undefined && { start_date: daysFromNow(issue.start) }),
          ...(issue.due !== undefined && { due_date: daysFromNow(issue.due) }),
          // Only queued work for an agent whose machine is offline starts a run here. All other runs are created below.
          suppress_run: !(isAgents && status === 'todo' && !run),
        })
        // Has to come before the updates below and before later moments, since idOf returns an
        // empty string for a number that is not stored yet.
        ids.set(number, created.id)
        if (issue.followed) subscribe(cast.as(issue.followed), created, cast.actor(issue.followed), 'manual')
        if (isHandedOn) updateIssue(cast.as('mira'), created.id, { ...assignee, suppress_run: true })
        // Sub-issues were created before their parent.
        for (const part of story.filter(({ under }) => under === number))
          if (ids.has(part.number))
            updateIssue(cast.as(by), idOf(part.number), { parent_issue_id: created.id, stage: part.stage })
        for (const blocker of issue.waitsFor ?? [])
          updateIssue(cast.as(by), created.id, { blocked_by: [idOf(blocker)] })
      },
    })

    // A duplicate takes this branch instead of the moves below. It is marked half an hour after
    // the other issue was created, when both need to have an id.
    if (issue.sameAs) {
      const original = issue.sameAs
      moments.push({
        at: bornAt(original) + hour / 2,
        happens: () => updateIssue(cast.as(by), idOf(number), { duplicate_of_issue_id: idOf(original) }),
      })
    } else {
      // A status without a road, such as a cancelled one, is reached in a single step. With a run,
      // just the move to done is kept, so an issue in review that has a run gets no moves here.
      const road = (roads[status] ?? [status]).filter((step) => !run || step === 'done')
      // With a run that began 30 hours ago, the last move is 24 hours ago; with one from 3 hours
      // ago, it is six minutes ago. Without a run, the moves take 20 to 89 hours, depending on the
      // number, but end at least 1.5 hours before now. Issue 471 takes 87 hours.
      const end = run
        ? now.getTime() - Math.max(0.1, run.ago - 6) * hour
        : Math.min(born + (20 + ((number * 37) % 70)) * hour, now.getTime() - 1.5 * hour)
      // Spreads the steps evenly. Three steps over 87 hours happen 29, 58 and 87 hours after the
      // creation.
      for (const [index, step] of road.entries())
        change(born + ((end - born) * (index + 1)) / road.length, { status: step })
    }

    if (run && isAgents)
      moments.push({
        at: now.getTime() - run.ago * hour,
        happens() {
          const stored = issues.find(store, idOf(number))
          if (stored)
            queueRun(cast.as(by), {
              agentId: cast.actor(to).id,
              issue: stored,
              source: 'assignment',
              practice: { reply: run.reply, takes: (run.takes ?? 0.2) * hour },
            })
        },
      })

    // Holds the comment ids of this issue in the order in which they are played. A reply names its
    // parent by position in this list, so the talk has to be listed from oldest to newest.
    const said: string[] = []
    for (const { ago, by: speaker, text, answers, settles, steers } of issue.talk ?? [])
      moments.push({
        at: Math.max(born + hour / 10, now.getTime() - ago * hour),
        happens() {
          const parent = answers === undefined ? undefined : said[answers]
          // No agent is started by a comment, even if the text mentions one. A steering comment
          // reaches the runs that are active at its time, which works because runs are advanced
          // before each moment.
          const { id } = createComment(cast.as(speaker), idOf(number), {
            content: cast.mention(text),
            ...(parent && { parent_id: parent }),
            ...(steers && { steer_task_ids: runningOn(store, idOf(number)) }),
            suppress_agent_ids: Object.keys(agents).map((agent) => cast.actor(agent as keyof typeof agents).id),
          })
          said.push(id)
          if (settles) resolveComment(cast.as(speaker), id, true)
        },
      })
  }

  // The simulated time of the latest action. It stays 0 until the first one is played.
  let time = 0
  const at = <T>(moment: number, work: () => T) => {
    time = moment
    return store.during({ now: () => new Date(time).toISOString() }, work)
  }
  // Plays the steps of runs that are due by the given time, each at its own time. It asks for the
  // next step again after each one, because playing a step can change what follows. Before the
  // first action the time is still 0, so the end is used as the clock instead.
  const workUntil = (end: number) => {
    for (
      let next = at(time || end, () => nextStep(store));
      next && Date.parse(next.at) <= end;
      next = nextStep(store)
    ) {
      const { id } = next
      at(Date.parse(next.at), () => playStep(store, id))
    }
  }
  // Sorting keeps the order of moments with equal times, so those of one issue stay in the order
  // in which they were added, with its creation first.
  for (const moment of moments.toSorted((one, other) => one.at - other.at)) {
    workUntil(moment.at)
    at(moment.at, moment.happens)
  }
  // Lets the runs continue after the last moment. Steps later than now are not played, so a long
  // run can still be in progress when the story ends.
  workUntil(now.getTime())
}
