import { say } from '../../docs/discussions.ts'
import { createDoc, createFolder, updateDoc } from '../../docs/docs.ts'
import type { Cast } from './cast.ts'
import type { AgentKey, PersonKey } from './people.ts'

interface DemoDoc {
  folder?: string
  title: string
  by: PersonKey
  /** Days since it was written, and since its last change. */
  days: [written: number, changed: number]
  /** Somebody else added the last part. */
  also?: PersonKey
  text: string
  addition?: string
  discussion?: { quote: string; said: [PersonKey | AgentKey, string][]; isSettled?: boolean }
}

const folders: Record<string, string | undefined> = {
  Engineering: undefined,
  'On call': 'Engineering',
  Customers: undefined,
}

const documents: DemoDoc[] = [
  {
    folder: 'Engineering',
    title: 'How sync works',
    by: 'tomas',
    also: 'priya',
    days: [44, 2],
    text: 'Every phone keeps a **journal** of what was done on it. When there is a signal, the journal goes up and the journals of others come down.\n\n## Which edit wins?\n\n| What | Rule |\n| --- | --- |\n| Notes | Merged by paragraph. The same paragraph on both sides: we ask. |\n| Status of a visit | The later one, by the phone’s clock |\n| Photos | Both are kept |\n| Signatures | The first one. A signature is never replaced. |',
    addition:
      '## When a phone was away for weeks\n\nAfter 30 days the journal is too long to send. The phone then asks for everything anew and lays its own edits on top.\n\n- [x] Tested with 45 days\n- [ ] Tested with a full phone',
    discussion: {
      quote: 'by the phone’s clock',
      said: [
        ['samuel', 'Clocks of phones are wrong surprisingly often. Last week one was two years ahead.'],
        ['tomas', 'True. The server notes the difference when a phone signs in, and corrects by it.'],
      ],
    },
  },
  {
    folder: 'Engineering',
    title: 'Names we use',
    by: 'ana',
    days: [60, 21],
    text: 'One thing, one word, in the app, in mails and in code.\n\n- **Visit**, not job, order or appointment\n- **Technician**, not worker or engineer\n- **Branch**, not office or location\n- **Region**: where somebody can be without taking a ferry\n\nIf you need a new word, write it here first.',
  },
  {
    folder: 'On call',
    title: 'The queue grows',
    by: 'samuel',
    days: [30, 6],
    text: '1. Look at `dispatch_waiting` on the status page. Under 500: have a coffee.\n2. Are the workers alive? `systemctl status dispatch-*` on build-02.\n3. If they are and it still grows, restart **one** and watch it for two minutes.\n4. Nothing helps: call Tomás, then Samuel. In this order, also at night.\n\n```sql\nselect region, count(*) from queue where taken_at is null group by 1 order by 2 desc;\n```',
  },
  {
    folder: 'Customers',
    title: 'Vestkyst Service: Thursday evening test',
    by: 'jonas',
    also: 'ingrid',
    days: [5, 1],
    text: 'They try the ferry times with six technicians, from 18:00 to 23:00.\n\n**We need:** somebody on the phone until 23:30, and the old planner one click away.',
    addition: 'I take the phone. Marit and Leif drive the two routes with the last ferry to Fanø.',
    discussion: {
      quote: 'the old planner one click away',
      said: [
        ['ingrid', 'Where is that click?'],
        ['jonas', 'Settings, Planner, “Use the planner of 4.12”. I have tried it twice.'],
      ],
      isSettled: true,
    },
  },
  {
    folder: 'Customers',
    title: '請求書テンプレートについての要望',
    by: 'yuki',
    days: [12, 8],
    text: '九社に聞きました。多かった順に：\n\n1. 会社の印を自動で入れたい（八社）\n2. 振込先を取引先ごとに変えたい（六社）\n3. 英語と日本語を並べたい（二社）\n\n一つ目だけでも、手作業がほとんどなくなるそうです。',
  },
  {
    title: 'Release 5.0',
    by: 'mira',
    also: 'priya',
    days: [25, 0.4],
    text: 'The new app for technicians. In the stores before the first frost.\n\n## What it is about\n\nA technician in a cellar does the same work as one in the office.\n\n## Not in it\n\n- Vector tiles\n- Shared calendars\n- Anything that needs a new phone',
    addition:
      '## Still open\n\n- Oldest phone we support: Pixel 3a or 4a?\n- Pictures for the stores, in eight languages\n- Does the map need an account?',
    discussion: {
      quote: 'before the first frost',
      said: [
        ['haneul', 'In Busan that is in December. In Tromsø it was last week.'],
        ['mira', 'Busan time, then.'],
      ],
    },
  },
  {
    title: 'Welcome to Larkfield',
    by: 'mira',
    days: [70, 33],
    text: 'Good that you are here.\n\n**First day:** ride along with a technician. Really. Nothing you read will tell you as much.\n\n**First week:** pick an issue with the label *customer* and ask whoever wrote it what happened that day.\n\n**Agents** are colleagues who read fast. Give them an issue as you would give it to a person: what is wrong, how you noticed, and how one can see that it is done.',
  },
]

const day = 86_400_000

export function addDocuments(cast: Cast, now: Date): void {
  const { store } = cast.as('mira')
  const ago = <T>(days: number, work: () => T): T =>
    store.during({ now: () => new Date(now.getTime() - days * day).toISOString() }, work)

  const ids = new Map<string, string>()
  for (const [title, parent] of Object.entries(folders))
    ids.set(title, ago(75, () => createFolder(cast.as('mira'), title, parent && ids.get(parent))).id)

  for (const { folder, title, by, also, days, text, addition, discussion } of documents) {
    const [written, changed] = days
    const folder_id = folder && ids.get(folder)
    let doc = ago(written, () => createDoc(cast.as(by), { title, content: text, ...(folder_id && { folder_id }) }))
    if (addition) {
      const content = `${text}\n\n${addition}`
      doc = ago(changed, () => updateDoc(cast.as(also ?? by), doc, { base_revision: doc.revision, content }))
    }
    if (!discussion) continue
    const { quote, said, isSettled } = discussion
    let thread: string | undefined
    for (const [index, [speaker, words]] of said.entries()) {
      const settled = isSettled &&
        index === 0 && { resolved_at: now.toISOString(), resolved_by_type: 'member' as const }
      const place = thread
        ? { parent_id: thread }
        : { anchor_quote: quote, ...(settled && { ...settled, resolved_by_id: cast.actor(by).id }) }
      const { id } = ago(changed * 0.9 - index * 0.02, () => say(cast.as(speaker), doc, { content: words, ...place }))
      thread ??= id
    }
  }
}
