import { readFileSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import type { FreezeBreadcrumb } from '@quorvel/core/desktop/bridge.ts'
import { isRecord } from '@quorvel/core/lib/is-record.ts'
import { answerAtOnce, hear } from './page-door.ts'
import { replaceFile } from './replace-file.ts'

/**
 * The record of the last page that crashed or hung. That page can't report it, so the next one that starts does.
 * None of these functions throws: losing the record must not make a crash worse.
 */
export const FREEZE_BREADCRUMB_TTL_MS = 7 * 24 * 60 * 60 * 1000

export const freezeBreadcrumbPath = (userData: string): string => join(userData, 'last-client-failure.json')

export function writeFreezeBreadcrumb(filePath: string, breadcrumb: FreezeBreadcrumb): void {
  const { ownerId, kind, context, ts, version } = breadcrumb
  attempt(() => replaceFile(filePath, JSON.stringify({ ownerId, kind, context, ts, version })))
}

/** Returns a record that can still be reported, and deletes an invalid or expired one. */
export function readFreezeBreadcrumb(filePath: string, now: number): FreezeBreadcrumb | null {
  const text = attempt(() => readFileSync(filePath, 'utf8'))
  if (text === undefined) return null
  const note = parse(text)
  if (typeof note?.kind === 'string' && Number.isFinite(note.ts) && now - Number(note.ts) <= FREEZE_BREADCRUMB_TTL_MS)
    return note as FreezeBreadcrumb
  remove(filePath)
  return null
}

/** Deletes only the record that was reported, because a newer failure may have replaced it. */
export function ackFreezeBreadcrumb(filePath: string, ts: number): void {
  if (stored(filePath)?.ts === ts) remove(filePath)
}

/** With `ownerId`, deletes only a record of that window. */
export function clearFreezeBreadcrumb(filePath: string, ownerId?: string): void {
  if (ownerId === undefined || stored(filePath)?.ownerId === ownerId) remove(filePath)
}

export function registerFreezeBreadcrumb(filePath: string): void {
  answerAtOnce('freeze:get-last', () => readFreezeBreadcrumb(filePath, Date.now()))
  hear('freeze:ack', (ts) => {
    if (typeof ts === 'number' && Number.isFinite(ts)) ackFreezeBreadcrumb(filePath, ts)
  })
}

const stored = (filePath: string) => parse(attempt(() => readFileSync(filePath, 'utf8')) ?? '')
const remove = (filePath: string) => attempt(() => rmSync(filePath, { force: true }))

function parse(text: string): Partial<FreezeBreadcrumb> | undefined {
  const value = attempt(() => JSON.parse(text) as unknown)
  return isRecord(value) ? value : undefined
}

function attempt<Result>(work: () => Result): Result | undefined {
  try {
    return work()
  } catch {
    return undefined
  }
}
