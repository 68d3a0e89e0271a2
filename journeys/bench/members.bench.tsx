/*
 * Measures how long the members tab takes to show a large team and to answer one key in its
 * search.
 */
import '@quorvel/ui/styles.css'
import { measureMembers } from '@quorvel/views/settings/members/members.bench.tsx'
import { it } from 'vitest'
import { figure } from './figure.ts'

it('shows a large team', async () => {
  const { open, searchKey } = await measureMembers()
  figure('Members, 2,000 people: the tab shows', open, 'ms', 500)
  figure('Members, 2,000 people: a key in the search', searchKey, 'ms', 100)
})
