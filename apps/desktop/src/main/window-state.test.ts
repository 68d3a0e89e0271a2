/*
 * Checks how remembered windows are parsed, written, stored on disk and fitted to displays. The
 * parsing and placement tests are tables of pure calls, while the file tests use a real temporary
 * folder that is made and removed around each test.
 */
import { mkdirSync, mkdtempSync, readdirSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, describe, expect, it } from 'vitest'
import {
  loadWindowSession,
  parseWindowSession,
  resolveWindowOptions,
  saveWindowSessionToFile,
  serializeWindowSession,
} from './window-state.ts'

describe('the remembered windows', () => {
  // In the row with wrong fields, 1e999 parses to Infinity and is dropped, like the string width,
  // the numeric flag and the slug with a capital letter. In the last row, y is the index in the
  // list: only labs at 1 and ops at 5 remain, because the others repeat a workspace or have no
  // valid one.
  it.each([
    ['no JSON', '{"x":1', [{}]],
    ['a list', '[{"x":1}]', [{}]],
    ['null', 'null', [{}]],
    [
      'wrong fields',
      '{"x":1.5,"y":-2.5,"width":"900","height":1e999,"isMaximized":1,"workspaceSlug":"Acme","colour":"red"}',
      [{ x: 2, y: -2 }],
    ],
    [
      'windows without a workspace of their own',
      JSON.stringify({
        x: 1,
        workspaceSlug: 'acme',
        additionalWindows: ['acme', 'labs', undefined, 'LABS', 'labs', 'ops'].map((workspaceSlug, y) => ({
          workspaceSlug,
          y,
        })),
      }),
      [
        { x: 1, workspaceSlug: 'acme' },
        { y: 1, workspaceSlug: 'labs' },
        { y: 5, workspaceSlug: 'ops' },
      ],
    ],
  ])('are read from %s', (_name, text, session) => expect(parseWindowSession(text)).toEqual(session))

  it('are written so that a reader of one window finds the first', () => {
    // The fields are listed in reverse, to show that the written order doesn't depend on the order
    // in the object.
    const first = { workspaceSlug: 'acme', isFullScreen: false, isMaximized: true, height: 4, width: 3, y: 2, x: 1 }
    const text = serializeWindowSession([first, { x: 5 }, { x: 6, workspaceSlug: 'labs' }])
    expect(text).toBe(
      '{"x":1,"y":2,"width":3,"height":4,"isMaximized":true,"isFullScreen":false,"workspaceSlug":"acme",' +
        '"additionalWindows":[{"x":6,"workspaceSlug":"labs"}]}',
    )
    // The second window has no workspace and is left out, which leaves no others, so the key
    // itself is missing.
    expect(serializeWindowSession([first, { x: 5 }])).not.toContain('additionalWindows')
  })
})

describe('the file', () => {
  let folder: string
  beforeEach(() => (folder = mkdtempSync(join(tmpdir(), 'window-state-'))))
  afterEach(() => rmSync(folder, { recursive: true }))

  it('keeps its earlier content when a write fails, and leaves nothing beside it', () => {
    const file = join(folder, 'window-state.json')
    saveWindowSessionToFile(file, [{ x: 1 }])
    mkdirSync(`${file}.tmp`) // makes the next write fail
    saveWindowSessionToFile(file, [{ x: 2 }])
    // The failed save doesn't throw, so only the file's content shows what happened.
    expect(loadWindowSession(file)).toEqual([{ x: 1 }])
    rmSync(`${file}.tmp`, { recursive: true })
    saveWindowSessionToFile(file, [{ x: 3 }])
    expect(loadWindowSession(file)).toEqual([{ x: 3 }])
    expect(readdirSync(folder)).toEqual(['window-state.json'])
  })
})

describe('the place of a window', () => {
  // Two work areas that touch at x 1600. The left one is also passed as the primary area and ends
  // at y 925.
  const left = { x: 0, y: 25, width: 1600, height: 900 }
  const right = { x: 1600, y: 0, width: 1200, height: 1000 }
  const place = (saved: object, displays = [left, right]) => {
    const { position, width, height } = resolveWindowOptions(saved, displays, left)
    return [position?.x, position?.y, width, height]
  }

  // The window that lay mostly right spans x 1500 to 2500, with 100 pixels on the left display and
  // 900 on the right, so it moves to the right one's edge. The one on both alike covers 500 by 700
  // on each; the first display wins, and x drops from 1100 to 1600 - 1000 = 600. With its display
  // gone, a window keeps no position, and the primary area limits its width to 1600.
  it.each([
    { when: 'nothing is remembered', saved: {}, placed: [undefined, undefined, 1280, 800] },
    { when: 'it was too small', saved: { width: 500, height: 10 }, placed: [undefined, undefined, 900, 600] },
    {
      when: 'most of it lay right',
      saved: { x: 1500, y: -50, width: 1000, height: 700 },
      placed: [1600, 0, 1000, 700],
    },
    {
      when: 'it lay on both alike',
      saved: { x: 1100, y: 100, width: 1000, height: 700 },
      placed: [600, 100, 1000, 700],
    },
    { when: 'it was larger', saved: { x: 1700, y: 0, width: 5000, height: 5000 }, placed: [1600, 0, 1200, 1000] },
    {
      when: 'its display is gone',
      saved: { x: 9000, y: 0, width: 5000, height: 700 },
      placed: [undefined, undefined, 1600, 700],
    },
  ])('fits the displays when $when', ({ saved, placed }) => expect(place(saved)).toEqual(placed))

  it('needs no display', () => {
    // An area without size counts as no display, so nothing limits the default width.
    const unusable = { x: 0, y: 0, width: 0, height: 0 }
    expect(resolveWindowOptions({ isFullScreen: true }, [unusable], unusable)).toMatchObject({
      width: 1280,
      isFullScreen: true,
    })
  })
})
