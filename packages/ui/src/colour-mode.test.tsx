import { afterEach, expect, it } from 'vitest'
import { render } from 'vitest-browser-react'
import { COLOUR_MODE_KEY, setColourMode } from './colour-mode.tsx'
import { ThemeProvider } from './components/theme-provider.tsx'

const shown = () => document.documentElement.className

afterEach(() => setColourMode('system'))

it('shows the chosen mode, also when another window chooses, and ignores what is no mode', async () => {
  const anotherWindowStores = (text: string) => {
    localStorage.setItem(COLOUR_MODE_KEY, text)
    window.dispatchEvent(new StorageEvent('storage', { key: COLOUR_MODE_KEY }))
  }
  await render(<ThemeProvider />)
  setColourMode('dark')
  await expect.poll(shown).toBe('theme-dark')
  anotherWindowStores(JSON.stringify({ state: { mode: 'light' }, version: 0 }))
  await expect.poll(shown).toBe('theme-light')
  setColourMode('dark')
  await expect.poll(shown).toBe('theme-dark')
  for (const text of [JSON.stringify({ state: { mode: 'sepia' }, version: 0 }), '{']) {
    anotherWindowStores(text)
    await new Promise(requestAnimationFrame)
    expect(shown()).toBe('theme-dark')
  }
})
