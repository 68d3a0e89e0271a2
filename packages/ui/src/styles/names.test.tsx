import { expect, it } from 'vitest'
import { render } from 'vitest-browser-react'
import { page } from 'vitest/browser'
import '../styles.css'

it('draws no accents of a name over the words above it', async () => {
  const accents = '\u0352\u030D\u0306'.repeat(20)
  const name = `Renamed from “a${`\u00A0${accents}`.repeat(8)}”`
  const lines = (below: string) => (
    <div className="w-80">
      <p data-testid="words">Do not pay</p>
      <p className="mt-2 wrap-anywhere">{below}</p>
    </div>
  )
  const wordsAbove = async (below: string) => {
    const shown = await render(lines(below))
    const picture = await page.getByTestId('words').screenshot({ save: false, base64: true })
    await shown.unmount()
    return picture
  }
  expect(await wordsAbove(name)).toBe(await wordsAbove('Invoice'))
})
