/*
 * Fills the demo workspace with folders, documents, comment threads and a failed agent run, all
 * taken from the tables below. Folders come first, because a document needs the id of its folder.
 * For each document the first text is stored, then its discussions, and last the added section,
 * since that update may carry the id of a thread. Dates come from swapping the store's clock
 * around a write, so the order of the calls does not have to be the order of the dates.
 */
import { docComments, say } from '../../docs/discussions.ts'
import { createDoc, createFolder, updateDoc, type StoredDoc } from '../../docs/docs.ts'
import type { Cast } from './cast.ts'
import { addPastRun } from './past-run.ts'
import type { AgentKey, PersonKey } from './people.ts'

/**
 * Describes a document in up to two states: `text` is stored at creation, and `addition` is
 * appended by a later update.
 */
interface DemoDoc {
  /**
   * Must be spelled exactly like a key of `folders`. Without it, or with an unknown title, the
   * document is created without a `folder_id`.
   */
  folder?: string
  title: string
  by: PersonKey | AgentKey
  /** Days since the document was created and last changed. */
  days: [written: number, changed: number]
  /** The author of the last section, if it is somebody else. */
  also?: PersonKey | AgentKey
  text: string
  /**
   * Joined to `text` with a blank line between them, so it can start with a heading of its own.
   * Without it, no update is made.
   */
  addition?: string
  discussions?: DemoDiscussion[]
}

/**
 * A thread on one document. Its times are not given here but derived from the document's `changed`
 * value.
 */
interface DemoDiscussion {
  /**
   * Stored as `anchor_quote` on the first message only; replies point to that message instead.
   */
  quote: string
  /**
   * Speaker and words, in the order of the conversation. It needs at least one entry, because the
   * first speaker also counts as the one who settles the thread and who asked a failed agent.
   */
  said: [PersonKey | AgentKey, string][]
  isSettled?: boolean
  /** The last section of the document was added because of this message. */
  gaveAddition?: boolean
  /** An agent that was asked but failed to answer. */
  failed?: AgentKey
}

/**
 * Maps the title of a folder to the title of its parent, or to undefined at the top level. A
 * parent has to stand before its children, because its id is looked up while the entries are
 * created in this order.
 */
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
    discussions: [
      {
        quote: 'by the phone’s clock',
        said: [
          ['samuel', 'Clocks of phones are wrong surprisingly often. Last week one was two years ahead.'],
          ['tomas', 'True. The server notes the difference when a phone signs in, and corrects by it.'],
        ],
      },
    ],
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
    discussions: [
      {
        quote: 'the old planner one click away',
        said: [
          ['ingrid', 'Where is that click?'],
          ['jonas', 'Settings, Planner, “Use the planner of 4.12”. I have tried it twice.'],
        ],
        isSettled: true,
      },
    ],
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
    discussions: [
      {
        quote: 'before the first frost',
        said: [
          ['haneul', 'In Busan that is in December. In Tromsø it was last week.'],
          ['mira', 'Busan time, then.'],
        ],
      },
    ],
  },
  {
    title: 'Welcome to Larkfield',
    by: 'mira',
    days: [70, 33],
    text: 'Good that you are here.\n\n**First day:** ride along with a technician. Really. Nothing you read will tell you as much.\n\n**First week:** pick an issue with the label *customer* and ask whoever wrote it what happened that day.\n\n**Agents** are colleagues who read fast. Give them an issue as you would give it to a person: what is wrong, how you noticed, and how one can see that it is done.',
  },
  {
    folder: 'Engineering',
    title: 'Plan for the move to regions',
    by: 'priya',
    also: 'otis',
    days: [18, 0.8],
    text: [
      'Every customer belongs to one region, and a region has its own queue. This page says how we get there without a night shift.',
      '# Why',
      'One queue serves four time zones. When Busan wakes up, Tromsø waits. In October this cost us eleven late visits.',
      '## What customers notice',
      'The planner opens faster in the morning. Nothing else, if we do it well.',
      '## What it is not',
      'No new servers, and no new prices.',
      '# How',
      '## Step one: read twice',
      'The planner asks the old queue and the new one, and compares. Differences go to a list that Samuel reads each morning.',
      '### When the two differ',
      'The old queue wins until the list has been empty for a week.',
      '### When the new one is slow',
      'It has 200 ms. After that the planner goes on without it.',
      '## Step two: write once',
      'Region by region, the smallest first: Fanø, Tromsø, Busan, then everybody else.',
      '### Going back',
      'One switch for each region. It was tried in the test workspace, twice, with a full queue.',
      '# Who',
      'Priya leads, Samuel watches the numbers, and Jonas talks to customers before their region moves.',
    ].join('\n\n'),
    addition:
      '# Questions from customers\n\n**Will my technicians have to sign in again?** No.\n\n**Can I choose the region?** Yes, until the day before the move.',
    discussions: [
      {
        quote: 'eleven late visits',
        said: [
          ['jonas', 'Twelve. Vestkyst called this morning.'],
          ['priya', 'I leave the number as it is, and we count again in November.'],
        ],
      },
      {
        quote: 'It has 200 ms',
        said: [
          ['samuel', '@Atlas how slow is it today?'],
          [
            'atlas',
            'Over the last seven days 95 % of answers took less than 140 ms. The slowest hour was Monday, 7:00, with 180 ms.',
          ],
        ],
      },
      {
        quote: 'the smallest first',
        said: [['ana', '@Pico can you try the switch on a phone without a signal?']],
        failed: 'pico',
      },
      {
        quote: 'on the last weekend in October',
        said: [['ingrid', 'That is when the clocks change. Please not then.']],
      },
      {
        quote: 'Jonas talks to customers',
        said: [
          ['jonas', '@Otis write down what they usually ask, at the end of this page.'],
          ['otis', 'Done. I took the two questions that came up most in the last three months.'],
        ],
        isSettled: true,
        gaveAddition: true,
      },
    ],
  },
  {
    folder: 'Customers',
    title: 'What customers asked in November',
    by: 'otis',
    days: [7, 7],
    text: '| Question | How often |\n| --- | --- |\n| Where is the old planner? | 14 |\n| Can two people share a phone? | 9 |\n| Why is the map grey? | 6 |\n\nThe third one stopped after version 4.12.',
  },
  {
    title: '',
    by: 'mira',
    days: [0.3, 0.3],
    text: 'Things to say on Friday:\n\n- Thursday evening went well\n- Who has the spare keys?',
  },
]

const day = 86_400_000

/**
 * Creates everything relative to `now`, so the demo has the same ages whenever it is seeded.
 */
export function addDocuments(cast: Cast, now: Date): void {
  const { store } = cast.as('mira')
  // Runs `work` with the clock standing still at that many days before `now`, and returns its
  // result. Fractions work too: 0.4 days is 9 hours and 36 minutes. Only the clock of this one
  // store is replaced, so the other members' calls have to write to the same store for the dates
  // to hold.
  const ago = <T>(days: number, work: () => T): T =>
    store.during({ now: () => new Date(now.getTime() - days * day).toISOString() }, work)

  // Folder ids by title, filled in the next loop and read for parents as well as for documents.
  const ids = new Map<string, string>()
  // 75 days is more than the largest `written` value, 70, so no folder is younger than a document
  // in it.
  for (const [title, parent] of Object.entries(folders))
    ids.set(title, ago(75, () => createFolder(cast.as('mira'), title, parent && ids.get(parent))).id)

  for (const { folder, title, by, also, days, text, addition, discussions = [] } of documents) {
    const [written, changed] = days
    const folder_id = folder && ids.get(folder)
    // The spread leaves the key `folder_id` out altogether when there is no folder. The returned
    // document is kept because its id and revision are needed for the comments and the update.
    const doc = ago(written, () => createDoc(cast.as(by), { title, content: text, ...(folder_id && { folder_id }) }))
    // Stays undefined unless a discussion has `gaveAddition`. If several had it, the last one
    // would win.
    let thread: { id: string; quote: string } | undefined
    for (const discussion of discussions) {
      // A discussion starts at nine tenths of `changed`, and `more` moves forward from there by
      // being subtracted. With `changed` at 2, the first message is dated 1.8 days ago and the
      // second 1.78. `more` has to stay below that start, or the date would lie in the future.
      const id = addDiscussion(cast, doc, discussion, (more, work) => ago(changed * 0.9 - more, work))
      if (discussion.gaveAddition) thread = { id, quote: discussion.quote }
    }
    if (!addition) continue
    // The content is the whole new text, not just the added part. The base is the revision that
    // `createDoc` returned, as this is the first update made here.
    const change = { base_revision: doc.revision, content: `${text}\n\n${addition}` }
    ago(changed, () => updateDoc(cast.as(also ?? by), doc, change, { ...(thread && { thread }) }))
  }
}

/** Returns the discussion's id. `later` runs a callback at a time that is this number of days after its start. */
function addDiscussion(
  cast: Cast,
  doc: StoredDoc,
  { quote, said, isSettled, failed }: DemoDiscussion,
  later: <T>(days: number, work: () => T) => T,
): string {
  // Empty until the first message is stored, which is how the loop tells the root from the
  // replies.
  let thread = ''
  for (const [index, [speaker, words]] of said.entries()) {
    // All replies get the root as their parent, not the message before them, so the thread stays
    // one level deep.
    const place = thread ? { parent_id: thread } : { anchor_quote: quote }
    // Names without "@", because a mention would start another run.
    const { id } = later(index * 0.02, () => say(cast.as(speaker), doc, { content: words, ...place }))
    // Assigns only while `thread` is empty, so it keeps the id of the first message. The messages
    // are 0.02 days apart, which is almost 29 minutes.
    thread ||= id
  }
  const { store } = cast.as('mira')
  // Read again after the replies are stored, so that the update below starts from the current row
  // and changes just the resolved fields.
  const root = docComments.find(store, thread)
  const by = cast.actor(said.at(0)![0])
  // Settled 0.1 days after the start, which is 2 hours and 24 minutes. That is later than the last
  // message as long as there are at most five, since the fifth comes at 0.08. `later` serves only
  // to read the shifted time here; the update itself runs outside it.
  if (isSettled && root)
    docComments.update(
      store,
      { ...root, resolved_at: later(0.1, () => store.now()), resolved_by_type: by.type, resolved_by_id: by.id },
      root,
    )
  // The run belongs to the thread and is started in the name of the first speaker. It ends 0.05
  // days, or 72 minutes, after the first message.
  if (failed)
    addPastRun(
      cast.as(said.at(0)![0]),
      { agentId: cast.actor(failed).id, source: 'comment', doc_id: doc.id, doc_thread_id: thread },
      {
        ended: later(0.05, () => store.now()),
        seconds: 40,
        steps: [{ type: 'error', content: 'No phone answered.' }],
        failed: 'No phone answered within 30 seconds.',
      },
    )
  return thread
}
