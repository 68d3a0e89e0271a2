/*
 * Builds a chat reply as a whole and then delivers it in parts. composeAnswer has to come first:
 * it writes the answer into the practice plan of the stored task, and the other functions read it
 * from run.plan after the run has been read again. sayPiece streams the text, saySuggestions
 * appends the quick actions as a fenced block, and storeAnswer saves the reply in the chat.
 */
import { messagesOf, reply } from '../chat/chats.ts'
import { promiseToReturn } from '../chat/promises.ts'
import { suggestSoon } from '../chat/suggestions.ts'
import { identifierOf } from '../issues/issue.ts'
import { lookUp, wordFindings } from './conversation.ts'
import { type Run, say } from './practice-run.ts'
import type { ChatAnswer } from './runs.ts'

/** The number of parts in which a reply is streamed. */
export const PIECES = 10

const opening =
  'Welcome to Quorvel. I am Orsa, and I know my way around here. Pick one of these to see how people and agents work together, or ask me anything.'

/** Composes and stores the whole reply before it is streamed in parts, and creates the requested wakeup. */
export function composeAnswer(run: Run): void {
  const { call, id, chatSessionId = '', summary, plan, source } = run
  const messages = messagesOf(call.store, { id: chatSessionId })
  // The welcome text is used only until the chat holds an assistant message; after that the same
  // kickoff message leads to ordinary answers.
  const isOpening =
    messages.some(({ message_kind }) => message_kind === 'onboarding_kickoff') &&
    !messages.some(({ role }) => role === 'assistant')
  const found = lookUp(call, summary)
  const report = source === 'wakeup' ? `You wanted me to come back to this: ${summary}\n\n` : ''
  // A wakeup run and a plan with a fixed reply make no new promise. The undefined value is
  // filtered out below, so no blank lines trail the answer.
  const promised = source === 'wakeup' || plan.reply ? undefined : promiseToReturn(run)
  const answer: ChatAnswer = {
    content: isOpening
      ? opening
      : [report + (plan.reply ?? wordFindings(call, found)), promised].filter(Boolean).join('\n\n'),
    kind: isOpening ? 'onboarding_opening' : 'message',
    quick_actions: found.slice(0, 2).map((issue, index) => ({
      label: `More about ${identifierOf(call, issue)}`,
      prompt: `What else is known about ${identifierOf(call, issue)}, “${issue.title}”?`,
      primary: index === 0,
    })),
  }
  // json(?) makes SQLite store an object instead of a quoted string, and json_set leaves the
  // document's other keys alone. The run in memory keeps its old plan.
  call.store.db.run(`UPDATE tasks SET document = json_set(document, '$.practice', json(?)) WHERE id = ?`, [
    JSON.stringify({ ...plan, answer }),
    id,
  ])
}

const answerOf = ({ plan }: Run) => plan.answer ?? { content: '', kind: 'message' as const, quick_actions: [] }

/** Streams one part of the reply, split between words. */
export function sayPiece(run: Run, piece: number): void {
  // The lookbehind leaves each space at the end of its word, so the joined parts give back the
  // exact text.
  const words = answerOf(run).content.split(/(?<=\s)/)
  // Neighbouring parts share a boundary, so no word is lost or repeated. With 25 words the cuts
  // are 0, 3, 5, 8 and so on up to 25. With fewer than ten words some parts are empty and are
  // skipped.
  const cut = (at: number) => Math.round((words.length * at) / PIECES)
  const content = words.slice(cut(piece), cut(piece + 1)).join('')
  if (content) say(run, { type: 'text', content })
}

/** Agents append their suggestions to the text. The server removes them from the stored reply. */
export function saySuggestions(run: Run): void {
  const { quick_actions } = answerOf(run)
  if (quick_actions.length === 0) return
  say(run, { type: 'text', content: '\n\n```quick-actions\n' })
  say(run, { type: 'text', content: `${JSON.stringify(quick_actions)}\n\`\`\`` })
}

export function storeAnswer(run: Run): void {
  const { call, id, chatSessionId = '' } = run
  const { content, kind, quick_actions } = answerOf(run)
  const started = call.store.db.get<{ started_at: string }>('SELECT started_at FROM tasks WHERE id = ?', [id])
  const now = call.store.now()
  // Without a start time both dates are the same and the elapsed time is 0.
  const elapsed_ms = Date.parse(now) - Date.parse(started?.started_at ?? now)
  const areMoreComing = quick_actions.length > 0
  const stored = reply(call, chatSessionId, { content, task_id: id, elapsed_ms, message_kind: kind }, areMoreComing)
  if (stored && areMoreComing) suggestSoon(call, stored, quick_actions)
}
