import { expect, it } from 'vitest'
import { createPathWithParams, withSquadParam } from './create/create-path.ts'
import { viewFromParams } from './page/agent-view.ts'

it.each([
  ['view=work&tab=settings', 'work'],
  ['view=&tab=settings', ''],
  ['tab=settings', 'general'],
  ['tab=capabilities', 'skills'],
  ['tab=env', 'env'],
  ['', undefined],
])('"%s" opens the view %s of an agent', (query, view) => {
  expect(viewFromParams(new URLSearchParams(query))).toBe(view)
})

it('carries squad and runtime from one page of the creation to the next', () => {
  const path = '/acme/agents/new'
  expect(createPathWithParams(path, { squad: '', runtime: null })).toBe(path)
  expect(createPathWithParams(path, { runtime: 'r 1&2', squad: 's' })).toBe(`${path}?squad=s&runtime=r+1%262`)
  expect(withSquadParam(path, 's')).toBe(`${path}?squad=s`)
})
