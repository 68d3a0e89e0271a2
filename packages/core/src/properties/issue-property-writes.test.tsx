import { QueryClientProvider, useQuery, type QueryClient } from '@tanstack/react-query'
import type { ReactNode } from 'react'
import { afterEach, beforeEach, expect, it } from 'vitest'
import { renderHook } from 'vitest-browser-react'
import { issueKeys } from '../issues/keys.ts'
import { onIssuePropertiesChanged } from '../issues/realtime/facet-appliers.ts'
import { makeIssue, useFakeApi } from '../issues/testing/fake-api.ts'
import { createQueryClient } from '../platform/query-client.ts'
import { setCurrentWorkspace } from '../platform/workspace-identity.ts'
import type { Issue } from '../types/issue.ts'
import { useSetIssueProperty, useUnsetIssueProperty } from './issue-property-writes.ts'

const WS = 'ws'
let cache: QueryClient
beforeEach(() => {
  setCurrentWorkspace('acme', WS)
  cache = createQueryClient()
})
afterEach(() => cache.clear())

const wrapper = ({ children }: { children: ReactNode }) => (
  <QueryClientProvider client={cache}>{children}</QueryClientProvider>
)
const useWrites = () => ({ set: useSetIssueProperty().mutateAsync, unset: useUnsetIssueProperty().mutateAsync })
const writes = async () => (await renderHook(useWrites, { wrapper })).result.current

/** An issue that is only cached in a list of sub-issues. */
const childrenKey = [...issueKeys.childrenAll(WS), 'parent']
const hold = (properties: Issue['properties']) =>
  cache.setQueryData(childrenKey, [makeIssue({ id: 'i', revision: 1, properties })])
const held = () => cache.getQueryData<Issue[]>(childrenKey)?.[0]?.properties

it.each([
  { when: 'had a value', before: { a: 'old', b: 'kept' }, after: { a: 'old', b: 'new' } },
  { when: 'had none', before: { b: 'kept' }, after: { b: 'new' } },
])('takes back a refused value alone: the property $when', async ({ before, after }) => {
  const answer = Promise.withResolvers<never>()
  useFakeApi({ setIssueProperty: () => answer.promise })
  hold(before)
  const written = (await writes()).set({ issueId: 'i', propertyId: 'a', value: 'next' })
  await expect.poll(held).toEqual({ ...before, a: 'next' })
  onIssuePropertiesChanged(cache, WS, 'i', { ...before, b: 'new' }, 2)
  answer.reject(new Error('Refused'))
  await expect(written).rejects.toThrow('Refused')
  expect(held()).toEqual(after)
})

it('sends one write after the other, and each builds on what the last one shows', async () => {
  const sent: unknown[] = []
  const first = Promise.withResolvers<object>()
  useFakeApi({
    setIssueProperty: (_issue: string, _property: string, value: unknown) => {
      sent.push(value)
      return first.promise
    },
    unsetIssueProperty: async (_issue: string, property: string) => {
      sent.push(`no ${property}`)
      return { properties: { a: 1 }, issue_revision: 3 }
    },
  })
  hold({ b: 2 })
  const { set, unset } = await writes()
  const both = [set({ issueId: 'i', propertyId: 'a', value: 1 }), unset({ issueId: 'i', propertyId: 'b' })]
  await expect.poll(held).toEqual({ a: 1 })
  expect(sent).toEqual([1])
  first.resolve({ properties: { a: 1, b: 2 }, issue_revision: 2 })
  await Promise.all(both)
  expect(sent).toEqual([1, 'no b'])
  expect(held()).toEqual({ a: 1 })
})

it('loses no tick of a list while answers are held back', async () => {
  const answers: ((value?: unknown) => void)[] = []
  const stored: unknown[] = []
  useFakeApi({
    setIssueProperty: async (_issue: string, _property: string, value: unknown) => {
      stored.push(value)
      await new Promise((resolve) => answers.push(resolve))
      return { properties: { sizes: value }, issue_revision: stored.length + 1 }
    },
  })
  hold({})
  const { set } = await writes()
  const ticked = () => (held()?.['sizes'] ?? []) as string[]
  const tick = (option: string) => set({ issueId: 'i', propertyId: 'sizes', value: [...ticked(), option] })
  const first = tick('a')
  await expect.poll(ticked).toEqual(['a'])
  const second = tick('b')
  await expect.poll(ticked).toEqual(['a', 'b'])
  answers[0]!()
  await first
  expect(ticked()).toEqual(['a', 'b'])
  const third = tick('c')
  await expect.poll(() => answers.length).toBe(2)
  // The event of the first write arrives late.
  onIssuePropertiesChanged(cache, WS, 'i', { sizes: ['a'], other: 1 }, 5)
  expect(held()).toEqual({ sizes: ['a', 'b', 'c'], other: 1 })
  answers[1]!()
  await second
  await expect.poll(() => answers.length).toBe(3)
  answers[2]!()
  await third
  expect(stored.at(-1)).toEqual(['a', 'b', 'c'])
})

it('keeps a later value of a property when an earlier one is refused', async () => {
  const answers = [Promise.withResolvers<object>(), Promise.withResolvers<object>()]
  let count = 0
  useFakeApi({ setIssueProperty: () => answers[count++]!.promise })
  hold({ a: 'old' })
  const { set } = await writes()
  const refused = set({ issueId: 'i', propertyId: 'a', value: 'one' })
  const accepted = set({ issueId: 'i', propertyId: 'a', value: 'two' })
  await expect.poll(held).toEqual({ a: 'two' })
  answers[0]!.reject(new Error('Refused'))
  await expect(refused).rejects.toThrow('Refused')
  expect(held()).toEqual({ a: 'two' })
  answers[1]!.resolve({ properties: { a: 'two' }, issue_revision: 2 })
  await accepted
  expect(held()).toEqual({ a: 'two' })
})

it('shows the saved value again in lists when two changes of a property in a row are refused', async () => {
  const answers = [Promise.withResolvers<never>(), Promise.withResolvers<never>()]
  let count = 0
  useFakeApi({ setIssueProperty: () => answers[count++]!.promise })
  hold({ a: 'saved' })
  const readList = async () => [makeIssue({ id: 'i', revision: 1, properties: { a: 'saved' } })]
  const useListAndWrites = () => {
    useQuery({ queryKey: childrenKey, queryFn: readList })
    return useWrites()
  }
  const { set } = (await renderHook(useListAndWrites, { wrapper })).result.current
  const both = Promise.allSettled(['one', 'two'].map((value) => set({ issueId: 'i', propertyId: 'a', value })))
  await expect.poll(held).toEqual({ a: 'two' })
  for (const { reject } of answers) reject(new Error('Refused'))
  await both
  await expect.poll(held).toEqual({ a: 'saved' })
})
