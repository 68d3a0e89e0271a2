/*
 * Starts one demo server for all tests and compares sections of its usage dashboard over HTTP.
 * Each request goes through `ask`, which fixes the period at 30 days and fails the test on any
 * status but 200.
 */
import { afterAll, beforeAll, expect, it } from 'vitest'
import { startServer, type WorkspaceServer } from '../server.ts'

let server: WorkspaceServer
beforeAll(async () => {
  server = await startServer({ variant: 'demo' })
})
afterAll(() => server.stop())

type Row = Record<string, string | number>

async function ask(part: string, query = ''): Promise<Row[]> {
  const response = await fetch(`${server.url}/api/dashboard/${part}?days=30${query}`, {
    headers: { Authorization: `Bearer ${server.token}`, 'X-Workspace-Slug': 'larkfield' },
  })
  expect(response.status).toBe(200)
  return (await response.json()) as Row[]
}
/**
 * A row without the field adds 0, so a misspelt field gives a total of 0 and no error.
 */
const sum = (rows: Row[], field: string) => rows.reduce((total, row) => total + Number(row[field] ?? 0), 0)

it('tells the same runs and tokens in every part, for any name of a time zone', async () => {
  for (const zone of ['UTC', 'Asia/Kolkata', 'Europe/Kyiv']) {
    const tz = `&tz=${zone}`
    const [days, agents, runTime, daily, failures] = await Promise.all(
      ['daily-usage', 'agent-usage', 'run-time', 'daily-runs', 'failures'].map((part) => ask(part, tz)),
    )
    expect(sum(days!, 'input_tokens')).toBe(sum(agents!, 'input_tokens'))
    expect(sum(days!, 'uncosted_input_tokens')).toBeGreaterThan(0)
    // The set has one member only if all three totals are equal.
    expect(new Set([runTime!, daily!, failures!].map((rows) => sum(rows, 'task_count'))).size).toBe(1)
    expect(new Set(daily!.map(({ date }) => date)).size).toBeLessThanOrEqual(30)
  }
})

it('narrows to runs that no squad triggered', async () => {
  const [all, alone] = [await ask('run-time'), await ask('run-time', '&squad_id=none')]
  expect(alone).toEqual(all.filter(({ squad_id }) => squad_id === ''))
  // Makes sure that the filter left something out, because the comparison above would also hold if
  // no run had a squad.
  expect(alone.length).toBeLessThan(all.length)
})
