import { change, insert } from '../../engine/write.ts'
import { agents } from '../../families/agents.ts'
import { labels } from '../../families/labels.ts'
import { createSkill, saveSkill, type SkillFile } from '../../skills/skills.ts'
import type { Cast } from './cast.ts'
import type { AgentKey, PersonKey } from './people.ts'

interface DemoSkill {
  name: string
  by: PersonKey
  description: string
  text: string
  files?: SkillFile[]
  /** What a later version added. */
  addition?: string
  knownBy: AgentKey[]
  label: string
}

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
]

export function addKnowHow(cast: Cast, now: Date): void {
  const { store, workspace } = cast.as('mira')
  const ago = <T>(days: number, work: () => T): T =>
    store.during({ now: () => new Date(now.getTime() - days * 86_400_000).toISOString() }, work)
  const colours: Record<string, string> = { writing: '#f59e0b', testing: '#22c55e', servers: '#6366f1' }
  const labelIds = new Map(
    Object.entries(colours).map(([name, color]) => {
      const label = { workspace_id: workspace.id, name, color, resource_type: 'skill' as const }
      return [name, insert(cast.as('mira'), labels, label).id]
    }),
  )
  for (const [index, skill] of skills.entries()) {
    const call = cast.as(skill.by)
    const content = `---\nname: ${skill.name}\ndescription: ${skill.description}\n---\n\n${skill.text}\n`
    const { name, description, files = [], addition } = skill
    let stored = ago(50 - index * 9, () => createSkill(call, { name, description, content, files }))
    if (addition) stored = ago(6 - index, () => saveSkill(call, stored, { content: `${content}${addition}\n` }))
    store.db.run(`INSERT INTO links (kind, from_id, to_id, created_at) VALUES ('skill_label', ?, ?, ?)`, [
      stored.id,
      labelIds.get(skill.label) ?? '',
      store.now(),
    ])
    for (const agent of skill.knownBy)
      change(call, agents, cast.actor(agent).id, {
        fields: ({ skill_choices = [] }) => ({ skill_choices: [...skill_choices, { id: stored.id, enabled: true }] }),
      })
  }
}
