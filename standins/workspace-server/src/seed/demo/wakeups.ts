/*
 * Creates wakeup rules that look as if they had existed for two days, some waiting and others
 * paused, timed out or disabled. Each rule is created through the regular function with the clock
 * set back 48 hours, then changed directly to the state it has reached since. One further rule
 * also gets a past run, a comment and a note, with the clock moved forward for each. The issues it
 * names have to exist already.
 */
import { change } from '../../engine/write.ts'
import { createComment } from '../../issues/edit-comments.ts'
import { findIssue } from '../../issues/issue.ts'
import { leaveActivity } from '../../issues/notices.ts'
import { createWakeup } from '../../wakeups/create-wakeup.ts'
import { setSystemRule } from '../../wakeups/system-rules.ts'
import { dueAt, nextFire, snapshotOf, type StoredWakeup, wakeups } from '../../wakeups/wakeups.ts'
import type { Cast } from './cast.ts'
import { addPastRun } from './past-run.ts'
import type { AgentKey, PersonKey } from './people.ts'

const hour = 3_600_000

/**
 * The `when` part is passed to the creation unchanged, so its fields have to be those that
 * createWakeup accepts.
 */
interface DemoWakeup {
  by: PersonKey | AgentKey
  issue: number
  agent: AgentKey
  instruction: string
  when: Record<string, unknown>
  /** Changes since the rule was created. */
  since?: Partial<StoredWakeup>
}

/** Adds wakeup rules in each state. */
export function addWakeups(cast: Cast, now: Date): void {
  const { store } = cast.as('mira')
  // Counts from the real present and not from the store's clock. The times therefore stay right
  // inside the blocks that set that clock back.
  const at = (hours: number) => new Date(now.getTime() + hours * hour).toISOString()
  // The explicit undefined matters. It is spread over the computed due time and so clears it,
  // since a rule that is switched off must not be due.
  const off = { enabled: false, due_at: undefined }
  // Shared by the rules that wait for an event. Fields written after the spread replace these, as
  // the continuous rule below does with the mode.
  const event = { kind: 'event', mode: 'once', expires_in_seconds: 30 * 86_400 }
  const rules: DemoWakeup[] = [
    {
      by: 'samuel',
      issue: 471,
      agent: 'atlas',
      instruction: 'The polling switch can go now. Remove it, and say what you removed.',
      when: { ...event, condition: { type: 'children_done', stage: 2 } },
    },
    {
      by: 'atlas',
      issue: 471,
      agent: 'atlas',
      instruction: 'Look at what the checks say, and mend what is yours.',
      when: {
        ...event,
        mode: 'continuous',
        max_fires: 20,
        condition: { type: 'pull_request', event: 'checks_finished' },
      },
      since: { ...off, paused_reason: 'rate', fire_count: 9 },
    },
    {
      by: 'mira',
      issue: 479,
      agent: 'pico',
      instruction: 'Try the last ferry to Fanø on a phone, with the clock set to 22:00.',
      when: { kind: 'at', mode: 'once', at: at(20) },
    },
    {
      by: 'mira',
      issue: 479,
      agent: 'pico',
      instruction: 'Say whether the answer settles the question about night fares.',
      when: { ...event, event_types: ['comment.created'] },
      since: { ...off, timed_out_at: at(-4) },
    },
    {
      by: 'jonas',
      issue: 437,
      agent: 'atlas',
      instruction: 'Sum up what was decided here, in three lines.',
      when: { ...event, event_types: ['task.completed', 'task.failed', 'task.cancelled'] },
      since: { ...off, disabled_at: at(-30) },
    },
    {
      by: 'jonas',
      issue: 437,
      agent: 'pico',
      instruction: 'Compare the fares with last month’s.',
      when: { kind: 'every', mode: 'continuous', interval_seconds: 7200, expires_at: at(72) },
      since: { last_error: 'The price list could not be opened.' },
    },
  ]
  // Expects the store's clock to be set back by its caller, as the creation takes its time from
  // there. Returns the id for further changes.
  const add = ({ by, issue, agent, instruction, when, since }: DemoWakeup): string => {
    const call = cast.as(by)
    const { id } = createWakeup(call, `LRK-${issue}`, { agent_id: cast.actor(agent).id, instruction, ...when })
    // The rule was created two days ago, and its next time is still in the future.
    change(call, wakeups, id, {
      // Asks for the next time from the present. A rule that repeats every two hours would
      // otherwise keep a time from almost two days ago and be overdue at once. If there is no such
      // time, the held one stays. The due time is computed from the new value, and the changes of
      // the demo come last so that they win.
      fields(held) {
        const next_fire_at = nextFire(held, at(0)) ?? held.next_fire_at
        return { next_fire_at, due_at: dueAt({ ...held, next_fire_at }), ...since }
      },
    })
    return id
  }
  // Sets the clock for everything inside, including the fired rule. That function moves it forward
  // again where something happened later.
  store.during({ now: () => at(-48) }, () => {
    for (const rule of rules) add(rule)
    addFiredRule(cast, at, add)
    setSystemRule(cast.as('mira'), 'child_done', { enabled: false }, findIssue(cast.as('mira'), 'LRK-471'))
  })
}

/** Adds a rule that has started its agent several times. The agent answered once and otherwise only left a note. */
function addFiredRule(cast: Cast, at: (hours: number) => string, add: (rule: DemoWakeup) => string): void {
  const [jonas, atlas] = [cast.as('jonas'), cast.as('atlas')]
  const { store } = jonas
  const instruction = 'Has Baltservis answered? If not, write a friendly reminder for Jonas to send.'
  // Fires at nine in the morning in Oslo, Monday to Friday.
  const id = add({
    by: 'jonas',
    issue: 437,
    agent: 'atlas',
    instruction,
    when: {
      kind: 'cron',
      mode: 'continuous',
      cron_expression: '0 9 * * 1-5',
      timezone: 'Europe/Oslo',
      expires_at: at(24 * 30),
    },
  })
  const issue = findIssue(jonas, 'LRK-437')
  // The id of this run connects the three parts below: the comment names it as its source, and the
  // rule keeps it as its last run.
  const run = addPastRun(
    jonas,
    { agentId: cast.actor('atlas').id, issue, source: 'wakeup', wakeup_id: id, trigger_summary: instruction },
    { ended: at(-26), seconds: 48, steps: [{ type: 'text', content: 'No answer yet, so I wrote a reminder.' }] },
  )
  // Stored in the rule and in the activity, so that both show the same words.
  const note = 'Still no answer. The reminder went out yesterday.'
  // Posted at the moment the run ended, 26 hours ago, and by the agent rather than by the user who
  // made the rule.
  store.during({ now: () => at(-26) }, () =>
    createComment(atlas, issue.id, {
      content:
        'Baltservis has not answered yet. A reminder for Jonas to send:\n\n> Hello, did you find the time to look at our question about the winter timetable?',
      source_task_id: run,
    }),
  )
  // Has to follow the run, whose id it stores. The count of two stands for the run that answered
  // and the later one that left the note.
  const rule = change(jonas, wakeups, id, {
    fields: () => ({ fire_count: 2, last_task_id: run, checkins: [{ id: store.newId(), created_at: at(-2), note }] }),
  })
  // Takes its snapshot from the changed rule, so the activity describes the rule after it has
  // fired. The time is the same as that of the note in the rule.
  store.during({ now: () => at(-2) }, () =>
    leaveActivity(atlas, issue, 'wakeup_checkin', { wakeup: snapshotOf(jonas, rule), note }),
  )
}
