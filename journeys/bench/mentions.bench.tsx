/*
 * Measures mentioning among 5,000 people, and reports the median time from "@" to the menu and
 * from a key to its matches.
 */
import '@quorvel/ui/styles.css'
import { measureMentions } from '@quorvel/views/editor/extensions/mention/mentions.bench.tsx'
import { it } from 'vitest'
import { figure, median } from './figure.ts'

it('mentions one of thousands', async () => {
  const { opens, keys } = await measureMentions(5000)
  figure('5,000 people to mention: "@" to menu', median(opens), 'ms', 50)
  figure('5,000 people to mention: key to matches', median(keys), 'ms', 50)
})
