/*
 * Turns a list of scripted talks into stored chats that seem to have happened over the past days.
 * For each talk it creates the chat, then adds a finished run and two messages per exchange, and
 * last sets the unread count, a waiting message and a planned wakeup where the script asks for
 * them. Each of these steps but the wakeup runs under a store clock set to its own moment. The
 * times are counted back from the one now that the caller passes in.
 */
import { addMessage, chats as chatTable, createChat, sendMessage } from '../../chat/chats.ts'
import { chatWakeups, dueAt, type StoredChatWakeup } from '../../chat/chat-wakeups.ts'
import { change, insert } from '../../engine/write.ts'
import type { Cast } from './cast.ts'
import { addPastRun, used } from './past-run.ts'
import type { AgentKey } from './people.ts'

/**
 * One scripted reply. The text becomes the assistant's message, while the seconds and steps go to
 * the run behind it.
 */
interface Answer {
  text: string
  /** The duration of the reply, and the steps that the agent took. */
  seconds: number
  /**
   * Takes the type from the helper that builds steps, so lists from several calls can be joined by
   * spreading them.
   */
  steps: ReturnType<typeof used>
}

/**
 * The script of one chat, always held between Mira and one agent. Its times are relative, so the
 * chats keep their age whenever the data is seeded.
 */
interface DemoChat {
  agent: AgentKey
  title: string
  /** Hours since the last reply. */
  ago: number
  /**
   * Exchanges in order, oldest first. The last one ends at the chat's ago, and each earlier one
   * 0.1 hours, or six minutes, before the next.
   */
  talk: [question: string, answer: Answer][]
  isUnread?: boolean
  /** A message that was just sent while the agent's machine is offline. */
  waiting?: string
  /**
   * A wakeup that lies ahead: hours counts from now into the future, unlike ago.
   */
  returns?: { title: string; hours: number }
}

const talks: DemoChat[] = [
  {
    agent: 'atlas',
    title: 'Release 5.0 plan',
    ago: 170,
    talk: [
      [
        'Read the plan for 5.0 and tell me what is still undecided.',
        {
          text: 'Six open questions, three are yours:\n\n1. Do we ship on a Tuesday, before the winter rush?\n2. Who answers the phones in that week?\n3. Is “visit” the word in every language, or only in English?\n\nThe other three wait for Priya: the oldest phone we support, the store pictures, and whether the map needs an account.',
          seconds: 64,
          steps: used('Read', { document: 'Release 5.0' }, '3 pages, 14 decisions, 6 open questions'),
        },
      ],
    ],
  },
  {
    agent: 'atlas',
    title: 'Index for the dispatch queue',
    ago: 74,
    talk: [
      [
        'Is the new index on the queue worth keeping?',
        {
          text: 'The partial index is 11 times smaller than the old one: 38 MB instead of 420 MB. The planner has used it for every question since Monday, so the old one can go. I would wait until the weekend is over.',
          seconds: 41,
          steps: used('Bash', { command: 'psql -c "select * from pg_stat_user_indexes"' }, '2 rows'),
        },
      ],
    ],
  },
  {
    agent: 'otis',
    title: 'What changed in the visits API?',
    ago: 70,
    talk: [
      [
        'A customer asks what changed in the visits API this autumn. Two sentences, please.',
        {
          text: 'Two fields are gone, one is new. `technician_name` and `duration_text` are no longer sent, because both can be read from the fields beside them; `region` says on which side of the water a visit lies.',
          seconds: 38,
          steps: used('Read', { file_path: 'api/visits.ts' }, '212 lines'),
        },
      ],
    ],
  },
  {
    agent: 'fern',
    title: 'Опечатки в письме о приглашении',
    ago: 27,
    talk: [
      [
        'Ольга пишет, что в русском приглашении ошибки. Посмотри, пожалуйста.',
        {
          text: 'Исправил четыре места, посмотрите. Больше всего смущало «Вас приглашают в рабочем пространстве»: теперь там «в рабочее пространство».',
          seconds: 52,
          steps: [
            ...used('Read', { file_path: 'mails/invitation.ru.md' }, '31 lines'),
            ...used('Edit', { file_path: 'mails/invitation.ru.md' }, 'Changed mails/invitation.ru.md'),
          ],
        },
      ],
    ],
  },
  {
    agent: 'pico',
    title: 'Pixel 4a test run',
    ago: 25,
    talk: [
      [
        'Please run everything on the Pixel 4a once more, with the battery below 20 %.',
        {
          text: 'All 212 tests pass on the device. It is slower than usual: the battery saver halves the clock, and the cold start takes 1.1 s instead of 740 ms.',
          seconds: 734,
          steps: used('Bash', { command: 'pnpm test device --serial pixel-4a' }, '212 passed'),
        },
      ],
    ],
  },
  {
    agent: 'atlas',
    title: 'Cost of moving to one region',
    ago: 2,
    talk: [
      [
        'What would it cost, or save, to run everything in one region?',
        {
          text: 'Roughly 340 € less a month.\n\n| | Today | One region |\n| --- | --- | --- |\n| Servers | 1,920 € | 1,710 € |\n| Traffic between regions | 160 € | 0 € |\n| Back-ups | 210 € | 240 € |\n\nBut Busan would wait 240 ms for every click instead of 30.',
          seconds: 96,
          steps: used('Bash', { command: 'cost-report --last-month --by region' }, '3 regions'),
        },
      ],
    ],
    returns: { title: 'Compare with the bill of this month', hours: 60 },
  },
  {
    agent: 'fern',
    title: 'Why does the merge keep the older photo?',
    ago: 0.3,
    isUnread: true,
    talk: [
      [
        'Why does the merge keep the older photo when both tabs changed it?',
        {
          text: 'Because photos carry no edit time yet. Notes do, so for them the later edit wins; for photos the merge sees two equal sides and keeps the one that was there first.\n\nI would add the time to the photo’s record rather than guess from the file. Shall I write an issue for it?',
          seconds: 47,
          steps: [
            ...used('Read', { file_path: 'sync/merge.ts' }, '340 lines'),
            ...used('Grep', { pattern: 'edited_at' }, '9 matches, none of them in photos'),
          ],
        },
      ],
    ],
  },
  {
    agent: 'otis',
    title: 'Release notes for 4.13',
    ago: 0.2,
    talk: [
      [
        'Write the release notes for 4.13. Customers read them, so no ticket numbers and nothing about refactoring. Same tone as 4.12.',
        {
          text: 'Here is a first version. Eleven of the 23 changes are visible to customers; I grouped them by what people do, not by part of the app.\n\n### On the road\n\n- The map stays put when you turn the phone.\n- The route planner knows when ferries stop running.\n\n### In the office\n\n- Shift exports keep the time zone of each branch.',
          seconds: 100,
          steps: [
            ...used('Bash', { command: 'git log --merges release/4.12..release/4.13' }, '23 merged changes'),
            ...used('Read', { file_path: 'notes/4.12.md' }, '38 lines'),
          ],
        },
      ],
    ],
    waiting:
      'Good. Please also make a German version, and check the ferry line with LRK-479: is that really in this release?',
  },
]

const hour = 3_600_000

/**
 * Plays the scripts as Mira. The chat has to exist before its runs and messages, since both carry
 * its id.
 */
export function addChats(cast: Cast, now: Date): void {
  const call = cast.as('mira')
  const { store } = call
  // Counts hours back from now. A negative number gives a time in the future, which the wakeup
  // below relies on.
  const at = (ago: number) => new Date(now.getTime() - ago * hour).toISOString()

  for (const { agent, title, ago, talk, isUnread, waiting, returns } of talks) {
    const agent_id = cast.actor(agent).id
    // Six minutes per exchange before the last reply. A chat with one exchange and an ago of 2 is
    // created 2.1 hours back.
    const started = at(ago + talk.length * 0.1)
    const chat = store.during({ now: () => started }, () => createChat(call, { agent_id, title }))
    let ended = started
    for (const [index, [question, { text, seconds, steps }]] of talk.entries()) {
      // For two exchanges and an ago of 2, the first would end 2.1 hours back and the second
      // exactly 2.
      ended = at(ago + (talk.length - 1 - index) * 0.1)
      // The question comes two seconds before the run's working time begins. For the release
      // notes, with an ago of 0.2 and 100 seconds, the answer is 12 minutes old and the question
      // 13 minutes and 42 seconds.
      const asked = new Date(Date.parse(ended) - seconds * 1000 - 2000).toISOString()
      const request = {
        agentId: agent_id,
        chat_session_id: chat.id,
        source: 'chat',
        trigger_summary: question,
      } as const
      // The run is added first because both messages of the exchange refer to its id.
      const task_id = addPastRun(call, request, { ended, seconds, steps })
      // Stores a message at the given time with the id of this exchange's run. The type is taken
      // from the third parameter of addMessage, so it follows any change there.
      const say = (time: string, message: Parameters<typeof addMessage>[2]) =>
        store.during({ now: () => time }, () => addMessage(call, chat, { task_id, ...message }))
      say(asked, { role: 'user', content: question })
      // The message repeats the run's duration in milliseconds: 47 seconds become 47000. Change
      // both from the same value, or the chat and the run will disagree.
      say(ended, { role: 'assistant', content: text, message_kind: 'message', elapsed_ms: seconds * 1000 })
    }
    // Comes after all messages and writes the count outright, so it does not depend on what adding
    // them did to it. The variable ended still holds the time of the last reply here.
    store.during({ now: () => ended }, () =>
      change(call, chatTable, chat.id, { fields: () => ({ unread_count: isUnread ? 1 : 0 }), always: true }),
    )
    // Goes through sendMessage and gets no past run, so it stays a question without a scripted
    // answer. It is three minutes old, which puts it after the reply of 12 minutes ago; a chat
    // with a smaller ago than 0.05 would break that order.
    if (waiting) store.during({ now: () => at(0.05) }, () => sendMessage(call, chat, { content: waiting }))
    if (returns) {
      // With 60 hours, the minus sign makes this 60 hours from now.
      const wakeup = { kind: 'at', status: 'active', title: returns.title, fire_at: at(-returns.hours) } as const
      const place = { workspace_id: chat.workspace_id, parent_id: chat.id, owner_id: chat.owner_id }
      const due_at = dueAt(wakeup)
      // The wakeup belongs to the chat and to its owner. The due time is derived from the wakeup
      // itself, and the field is left out if there is none.
      insert<StoredChatWakeup>(call, chatWakeups, { ...place, ...wakeup, ...(due_at && { due_at }) })
    }
  }
}
