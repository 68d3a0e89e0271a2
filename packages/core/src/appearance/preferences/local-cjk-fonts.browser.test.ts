import { afterEach, expect, it, vi } from 'vitest'
import { useLocalCjkFonts as fonts } from './local-cjk-fonts.ts'

const listFonts = vi.fn<() => Promise<{ family: string }[]>>()

afterEach(() => vi.unstubAllGlobals())

it('lists families that draw Han characters, once and only on request', async () => {
  vi.stubGlobal('queryLocalFonts', undefined)
  fonts.setState({ status: 'idle', families: [] })
  vi.stubGlobal('queryLocalFonts', listFonts)
  const { load } = fonts.getState()

  listFonts.mockRejectedValueOnce(new Error('refused'))
  await load()
  expect(fonts.getState()).toMatchObject({ status: 'error', families: [] })

  // Uses a generic family in place of an installed font. Its characters look like those of only one of the two
  // fallbacks.
  document.fonts.add(await new FontFace('Has Han', 'local("Noto Serif CJK SC"), local("Noto Sans CJK SC")').load())
  const families = ['Has Han', 'No Such Family', 'Has Han', 'Unsafe"']
  listFonts.mockResolvedValueOnce(families.map((family) => ({ family })))
  const [first, second] = [load(), load()]
  expect(fonts.getState().status).toBe('loading')
  await Promise.all([first, second])
  await load()
  expect(fonts.getState()).toMatchObject({ status: 'ready', families: ['Has Han'] })
  expect(listFonts).toHaveBeenCalledTimes(2)
})
