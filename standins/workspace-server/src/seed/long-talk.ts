/*
 * Fills a chat with one question and one answer per day, each written with the store's clock set
 * to its own time. The texts repeat in a fixed order, and some answers carry a generated table as
 * a file. Finally, the chat's own time is set to that of the last answer.
 */
import { addMessage, chats, type StoredChat } from '../chat/chats.ts'
import type { Call } from '../engine/call.ts'
import { insertFile } from '../files/files.ts'

const questions = [
  'Anything broken last night?',
  'How many visits did dispatch plan for today?',
  'Which region was the slowest?',
  'Did the export for Nordwind go out?',
  'What should I tell the morning shift?',
]
/**
 * The last answer speaks of a file, so the turns with a file choose it by its position, 4.
 */
const answers = [
  'All quiet. The queue was empty by 02:10, and every customer has the routes for today.',
  'Two things:\n\n- The planner restarted at 03:41 because the memory of its machine was full. No visit was lost.\n- The ferry times came 20 minutes late, so the islands were planned again at 05:00.',
  'Busan, as on most days. The median is 410 ms there and 95 ms everywhere else. An index on `visits(region, day)` would bring it below 200 ms:\n\n```sql\ncreate index concurrently visits_region_day on visits (region, day);\n```',
  '| Region | Visits | Late |\n| --- | --- | --- |\n| North | 412 | 3 |\n| Coast | 268 | 11 |\n| Islands | 74 | 2 |\n\nMost of the late ones waited for the bridge at Hvaler.',
  'Yes, at 04:30, with 1,208 rows. They are in the file.',
]

const DAY = 24 * 60 * 60 * 1000

/** Adds months of messages to a chat until yesterday, with a question every morning and a file every two weeks. */
export function addLongTalk(call: Call, chat: StoredChat, turns: number, now: Date): void {
  const { store } = call
  for (let turn = 0; turn < turns; turn += 1) {
    // The first turn is as many days before the given time as there are turns, and the last is one
    // day before it.
    const asked = now.getTime() - (turns - turn) * DAY
    const at = (time: number, act: () => void) => store.during({ now: () => new Date(time).toISOString() }, act)
    // True for turns 4, 18, 32 and so on, counted from 0.
    const hasFile = turn % 14 === 4
    // The numbers grow with the turn, so no two files are alike.
    const table = `region,visits,late\nnorth,${400 + turn},3\ncoast,${260 + turn},11\n`
    at(asked, () => addMessage(call, chat, { role: 'user', content: questions[turn % questions.length] ?? '' }))
    // The answer comes 40 seconds after the question, which leaves room for the 38 seconds it is
    // said to have taken.
    at(asked + 40_000, () => {
      const file = { filename: `visits-${turn + 1}.csv`, contentType: 'text/csv', bytes: Buffer.from(table) }
      const place = { workspaceId: chat.workspace_id, ownerId: chat.agent_id, chatSessionId: chat.id }
      // Tripling the turn mixes the answers: question 1 gets answer 3, and question 3 gets answer
      // 4. The file is inserted while the message is being built, so its id exists before the
      // message refers to it.
      addMessage(call, chat, {
        role: 'assistant',
        content: answers[(hasFile ? 4 : turn * 3) % answers.length] ?? '',
        message_kind: 'message',
        elapsed_ms: 38_000,
        ...(hasFile && { attachment_ids: [insertFile(store, { ...file, ...place }).id] }),
      })
    })
  }
  // Read again after the loop, because adding messages may have changed the stored chat and the
  // one passed in would be out of date. The new time is that of the last answer, one day before
  // the end plus 40 seconds.
  const held = chats.find(store, chat.id)
  if (held) chats.update(store, { ...held, updated_at: new Date(now.getTime() - DAY + 40_000).toISOString() }, held)
}
