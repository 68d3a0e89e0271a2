/*
 * Fills the workspace with skills: first the ones written out here, then the ones fetched from an
 * address. For each written skill, the loop creates it at a past moment on behalf of its author,
 * optionally removes its versions or saves a longer text, links one label and finally gives it to
 * agents. The labels are inserted first because the links need their ids. Past moments come from
 * running the work with the store's clock replaced, so the order of the list decides how old a
 * skill looks. The agents must exist already, since giving them a skill changes their stored
 * records.
 */
import { change, insert } from '../../engine/write.ts'
import { agents } from '../../families/agents.ts'
import { labels } from '../../families/labels.ts'
import { runtimes } from '../../families/runtimes.ts'
import { fetchSkill } from '../../skills/practice-sources.ts'
import { createSkill, saveSkill, type SkillFile, skillVersions, type StoredSkill } from '../../skills/skills.ts'
import type { Cast } from './cast.ts'
import type { AgentKey, PersonKey } from './people.ts'

/**
 * A skill as it is written down here. The loop in `addKnowHow` turns it into one stored skill, one
 * label link and one entry in `skill_choices` for each agent in `knownBy`.
 */
interface DemoSkill {
  /**
   * Used twice: as the name of the stored skill and in the front matter of its content.
   */
  name: string
  by: PersonKey
  description: string
  /**
   * The Markdown body without front matter, which `addKnowHow` puts before it.
   */
  text: string
  files?: SkillFile[]
  /** Text that a later version added. */
  addition?: string
  /**
   * With an empty list the skill exists in the workspace, but no agent gets it here.
   */
  knownBy: AgentKey[]
  /**
   * Must be a key of `colours` in `addKnowHow`, because the id of the label is looked up by this
   * name.
   */
  label: string
  /**
   * Records a runtime of the workspace as the origin of the skill.
   */
  isFromMachine?: boolean
  /** Created before versions were stored. */
  hasNoHistory?: boolean
}

/**
 * The position sets the age: the first skill is 50 days old and each further one is 7 days
 * younger, so the sixth is 15 days old. An `addition` is saved 6 days ago minus the index. A skill
 * with one must therefore stay within the first seven places, or its later version would lie in
 * the future.
 */
const skills: DemoSkill[] = [
  {
    name: 'release-notes',
    by: 'mira',
    description: 'Write release notes for customers. Use it whenever a version is about to go to the stores.',
    text: '# Release notes\n\n1. Read every merged change since the last release.\n2. Drop what nobody outside can see.\n3. Group by what people do: on the road, in the office.\n4. One sentence each, in the present. No ticket numbers.',
    addition: '5. Show the German version to Jonas before it goes out.',
    files: [
      {
        path: 'examples/4.12.md',
        content: '### On the road\n\n- The day view shows who is near.\n- Photos no longer turn sideways.\n',
      },
      { path: 'words.md', content: '| Say | Not |\n| --- | --- |\n| visit | job |\n| technician | worker |\n' },
    ],
    knownBy: ['otis'],
    label: 'writing',
  },
  {
    name: 'slow-phones',
    by: 'priya',
    description: 'Measure a change on the slowest phones that we support, before it is called done.',
    text: '# Slow phones\n\nStart cold, five times, and note the middle value. Always say which phone it was.\n\n- Pixel 4a: the one that most technicians have\n- Nokia: what Vestkyst gives to new people',
    files: [
      {
        path: 'measure.sh',
        content: '#!/bin/sh\nfor i in 1 2 3 4 5; do adb shell am start -W app.larkfield/.Main; done\n',
      },
    ],
    knownBy: ['pico', 'fern'],
    label: 'testing',
  },
  {
    name: 'sync-conflicts',
    by: 'tomas',
    description: 'Reproduce and explain conflicts between edits that were made offline.',
    isFromMachine: true,
    text: '# Conflicts\n\nRead the journals of both phones first, never the database. The journal knows the order; the database knows only who came last.',
    knownBy: ['fern'],
    label: 'testing',
  },
  {
    name: 'careful-migrations',
    by: 'samuel',
    description: 'Change the layout of the database while 400 technicians use it.',
    text: '# Migrations\n\n1. Add, fill, switch, remove: four releases, not one.\n2. Nothing that locks a table for more than a second.\n3. Write the way back before the way forward.',
    addition: '4. Not on Mondays.',
    knownBy: ['atlas'],
    label: 'servers',
  },
  {
    name: 'visit-handbook',
    by: 'mira',
    description:
      'Everything that an agent needs to know about a visit: how it is planned, what a technician does on site, what the customer signs, and what happens when something goes wrong. Use it for every issue about the day view, the route or the protocol, and whenever a text mentions a visit.',
    text: `# Visit handbook\n\n${[
      [
        'Before the visit',
        'The office plans the day until 16:00. Later changes reach the technician as a message, never silently.',
      ],
      ['On the way', 'The app must work without a network. Half of the valleys have none.'],
      ['On site', 'Photos first, then the checklist, then the signature. Nothing may block the signature.'],
      ['After the visit', 'The protocol is sent once, by the server, when the phone has synced.'],
      [
        'When something goes wrong',
        'A visit is never deleted. It is cancelled, with a reason that the customer can read.',
      ],
    ]
      .map(
        ([title, text]) =>
          `## ${title}\n\n${text}\n\n- Ask the office when two rules contradict each other\n- Write down what you assumed`,
      )
      .join('\n\n')}`,
    files: ['checklists/heating.md', 'checklists/water/pumps.md', 'checklists/water/pipes.md', 'letters/delay.txt'].map(
      (path) => ({ path, content: `Notes for ${path.split('/').at(-1)}\n` }),
    ),
    knownBy: [],
    label: 'writing',
  },
  {
    name: 'phone-greeting',
    by: 'jonas',
    description: 'Answer the phone as Larkfield does.',
    text: '# Greeting\n\nSay your name before the company.',
    knownBy: [],
    label: 'writing',
    hasNoHistory: true,
  },
]

/** Imported skills: their source, the user who imported them and the agents that use them. */
const fetched: { address: string; by: PersonKey; knownBy: AgentKey[] }[] = [
  {
    address: 'https://skill-registry.example/larkfield/plain-words',
    by: 'mira',
    knownBy: ['otis', 'fern', 'pico', 'atlas'],
  },
  { address: 'https://skill-directory.example/larkfield/skills/accessible-forms', by: 'priya', knownBy: ['pico'] },
  { address: 'https://github.com/larkfield/field-notes', by: 'mira', knownBy: ['otis', 'fern'] },
  { address: 'https://github.com/larkfield/weather-delays', by: 'tomas', knownBy: [] },
  { address: 'http://skill-hub.example:7430/space/global/redmine-issue-workflow', by: 'samuel', knownBy: ['atlas'] },
]

export function addKnowHow(cast: Cast, now: Date): void {
  const { store, workspace } = cast.as('mira')
  // Runs `work` with the store's clock set back by whole days and returns its result. Everything
  // that `work` stamps with the store's time gets the past date, so creating and saving must
  // happen inside the callback.
  const ago = <T>(days: number, work: () => T): T =>
    store.during({ now: () => new Date(now.getTime() - days * 86_400_000).toISOString() }, work)
  // The keys are the complete set of skill labels. Each gets inserted once, in this colour.
  const colours: Record<string, string> = { writing: '#f59e0b', testing: '#22c55e', servers: '#6366f1' }
  const labelIds = new Map(
    Object.entries(colours).map(([name, color]) => {
      const label = { workspace_id: workspace.id, name, color, resource_type: 'skill' as const }
      return [name, insert(cast.as('mira'), labels, label).id]
    }),
  )
  for (const [index, skill] of skills.entries()) {
    const call = cast.as(skill.by)
    // The front matter ends with a blank line before the body. The final line break matters too:
    // an `addition` is appended directly behind it, so "5. Show the German version…" continues the
    // numbered list on a line of its own.
    const content = `---\nname: ${skill.name}\ndescription: ${skill.description}\n---\n\n${skill.text}\n`
    const { name, description, files = [], addition } = skill
    // Takes the first runtime in the list. In a workspace without runtimes it is undefined, and
    // the origin then gets an empty `runtime_id`.
    const [machine] = runtimes.list(store, { workspaceId: workspace.id })
    const origin = skill.isFromMachine && { type: 'runtime_local', provider: 'practice', runtime_id: machine?.id ?? '' }
    // `stored` is reassigned below when there is an addition, so that the label and the agents are
    // linked with the latest record. For most skills `origin` is undefined, and the spread then
    // leaves the key out.
    let stored = ago(50 - index * 7, () =>
      createSkill(call, { name, description, content, files, ...(origin && { origin }) }),
    )
    // Has to follow the creation, because it removes the versions that are stored for the skill by
    // then. The skill itself stays.
    if (skill.hasNoHistory)
      for (const version of skillVersions.list(store, { parentId: stored.id })) skillVersions.remove(store, version)
    // Saves the whole text again with the addition at its end, not the addition alone. For the
    // fourth skill this happens 3 days ago, 26 days after its creation.
    if (addition) stored = ago(6 - index, () => saveSkill(call, stored, { content: `${content}${addition}\n` }))
    // Runs outside `ago`, so the link carries the store's current time and not the date of the
    // skill.
    store.db.run(`INSERT INTO links (kind, from_id, to_id, created_at) VALUES ('skill_label', ?, ?, ?)`, [
      stored.id,
      labelIds.get(skill.label) ?? '',
      store.now(),
    ])
    teach(cast, stored, skill.knownBy)
  }
  // Imports are 30, 25, 20, 15 and 10 days old, in the order of the list. Each is created by the
  // user who imported it, and fetching happens under the same past clock as creating.
  for (const [index, { address, by, knownBy }] of fetched.entries())
    teach(
      cast,
      ago(30 - index * 5, () => createSkill(cast.as(by), fetchSkill(address), 'import')),
      knownBy,
    )
}

/**
 * Adds one skill to each of the given agents, already enabled. An empty list changes nothing.
 */
function teach(cast: Cast, { id }: StoredSkill, agentKeys: readonly AgentKey[]): void {
  for (const agent of agentKeys)
    change(cast.as('mira'), agents, cast.actor(agent).id, {
      // Builds on the choices that the agent already has, because several skills reach the same
      // agent one after the other: fern gets two written ones and then two imported ones. A plain
      // list would keep only the last. An agent without choices starts from an empty list. Nothing
      // looks for duplicates, so each pair of skill and agent should be passed once.
      fields: ({ skill_choices = [] }) => ({ skill_choices: [...skill_choices, { id, enabled: true }] }),
    })
}
