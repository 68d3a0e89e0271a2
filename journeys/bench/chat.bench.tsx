/*
 * Times typing in a long chat while a run is live, and puts the same measurements of a plain field
 * and an empty page beside it. Those two have no goal, since they only show what the machine
 * itself contributes.
 */
import '@quorvel/ui/styles.css'
import { measureChat } from '@quorvel/views/chat/chat.bench.tsx'
import { measurePlainField } from '@quorvel/views/editor/typing.bench.tsx'
import { framesOf } from '@quorvel/views/testing/frames.ts'
import { it } from 'vitest'
import { page } from 'vitest/browser'
import { figure, median } from './figure.ts'

it('writes in a long chat while its agent works', async () => {
  await page.viewport(1280, 800)
  // Both baselines are taken before the chat is mounted, so that its work can't slow them down.
  const plainKeys = await measurePlainField(20)
  const emptyPage = await framesOf(100)
  const { keys, frames, switches } = await measureChat()
  figure('Chat of 2,000 messages and a live run of 1,000 lines: a key press', median(keys), 'ms', 50)
  figure(
    'Chat of 2,000 messages and a live run of 1,000 lines: 95th percentile of frames',
    frames.percentile95,
    'ms',
    50,
  )
  figure('Chat: the same key in a plain field', median(plainKeys), 'ms')
  figure('Chat: the same percentile on an empty page', emptyPage.percentile95, 'ms')
  figure('Chat: another one that was read ahead', median(switches), 'ms', 250)
})
