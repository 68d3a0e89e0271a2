/*
 * Checks the texts and durations that are derived from a run. Hooks are rendered with the real
 * English texts, so a changed wording in the locale also fails here, while plain functions are
 * called directly.
 */
import { I18nProvider } from '@quorvel/core/i18n/i18n-provider.tsx'
import english from '@quorvel/core/locales/en.ts'
import { expect, it } from 'vitest'
import { renderHook } from 'vitest-browser-react'
import { plainTriggerSummary, taskDurationMs, useFormatSpend, useStatusLabel, useTriggerText } from './run-labels.ts'

/**
 * Renders a hook within the translations and returns its result. The callback may call several
 * hooks, as the test for statuses does. The comma after `Result` keeps the type parameter from
 * being read as a JSX tag.
 */
const inEnglish = async <Result,>(hook: () => Result) => {
  const { result } = await renderHook(hook, {
    wrapper: ({ children }) => (
      <I18nProvider locale="en" resources={{ en: english }}>
        {children}
      </I18nProvider>
    ),
  })
  return result.current
}

// The cases cover the precedence: a wakeup wins over a summary, and an autopilot over a comment. A
// retry without a summary doesn't mention its comment. The attempt is only shown above 1, and
// emphasis marks in a summary stay.
it.each([
  { task: { parent_task_id: 'p', attempt: 3, trigger_summary: 'Fix **this**' }, text: 'Retry 3: Fix **this**' },
  { task: { parent_task_id: 'p', attempt: 1, trigger_summary: 'Fix' }, text: 'Retry: Fix' },
  { task: { parent_task_id: 'p', attempt: 1 }, text: 'Retry' },
  { task: { parent_task_id: 'p', attempt: 2, trigger_comment_id: 'c' }, text: 'Retry 2' },
  { task: { wakeup_id: 'w', trigger_summary: 'Fix' }, text: 'Started by a wakeup' },
  { task: { autopilot_run_id: 'a', trigger_comment_id: 'c' }, text: 'Started by an autopilot' },
  { task: { trigger_comment_id: 'c' }, text: 'Started by a comment' },
  { task: {}, text: 'Started directly' },
])('words what started $task as $text', async ({ task, text }) =>
  expect(await inEnglish(() => useTriggerText(task))).toBe(text),
)

// `deferred` has no text of its own, so it comes back unchanged.
it('words statuses and spends', async () => {
  const statuses = () => [useStatusLabel('waiting_local_directory'), useStatusLabel('deferred')]
  expect(await inEnglish(statuses)).toEqual(['Waiting for local folder', 'deferred'])
  const format = await inEnglish(useFormatSpend)
  expect(format({ cost: 2, credits: new Map([['openclaw', 12.5]]) })).toBe('$2.00 + 12.5 OpenClaw credits')
})

// A trailing `…` marks a text that was cut. A cut image leaves just the label, while a cut link
// keeps its text and the mark. Entities are decoded once, so `&amp;lt;` becomes `&lt;` and not
// `<`, and the unlisted `&copy;` stays.
it.each([
  ['![shot](https://files.example/a.png) and [docs](https://x.example)', 'Image and docs'],
  ['See ![shot](https://files.exa…', 'See Image'],
  ['See ![sho…', 'See Image'],
  ['Read [the docs](https://x.exa…', 'Read the docs…'],
  ['!file[notes.txt](/api/attachments/f/download) please', 'notes.txt please'],
  ['Read !file[meeting not…', 'Read meeting not…'],
  ['a\n\n  b &amp;lt; c&nbsp;&quot;d&quot; &copy;', 'a b &lt; c "d" &copy;'],
  ['[@Ana](mention://member/1) asks', '@Ana asks'],
])('shows %s as %s', (raw, text) => expect(plainTriggerSummary(raw, 'Image')).toBe(text))

// The first case has no start, so the dispatch time counts: 2 minutes and 5 seconds are 125,000
// ms. An end before the start, an unreadable start and a missing end all give undefined.
it.each([
  { dispatched_at: '2025-03-10T10:00:00Z', completed_at: '2025-03-10T10:02:05Z', duration: 125_000 },
  { started_at: '2025-03-10T10:00:00Z', completed_at: '2025-03-10T09:00:00Z', duration: undefined },
  { started_at: 'soon', completed_at: '2025-03-10T09:00:00Z', duration: undefined },
  { started_at: '2025-03-10T10:00:00Z', duration: undefined },
])('measures $duration ms', ({ duration, ...task }) => expect(taskDurationMs(task)).toBe(duration))
