import { useRef } from 'react'
import { page } from 'vitest/browser'
import { expect, it } from 'vitest'
import { render } from 'vitest-browser-react'
import { useScrollFade } from './use-scroll-fade.ts'

function Box({ rows }: { rows: string[] }) {
  const box = useRef<HTMLDivElement>(null)
  const fade = useScrollFade(box)
  return (
    <div ref={box} data-testid="box" style={{ height: 100, overflow: 'auto', ...fade }}>
      {rows.map((row) => (
        <div key={row} style={{ height: 100 }} />
      ))}
    </div>
  )
}

it('fades the edges behind which there is more, also as rows come and go', async () => {
  const { rerender } = await render(<Box rows={['a']} />)
  const box = page.getByTestId('box').element() as HTMLElement
  const faded = () => ({
    start: box.style.maskImage.includes('transparent 0%'),
    end: box.style.maskImage.includes('transparent 100%'),
  })
  await rerender(<Box rows={['a', 'b', 'c']} />)
  await expect.poll(faded).toEqual({ start: false, end: true })
  box.scrollTop = 100
  await expect.poll(faded).toEqual({ start: true, end: true })
  box.scrollTop = 199
  await expect.poll(faded).toEqual({ start: true, end: false })
  await rerender(<Box rows={['a']} />)
  await expect.poll(faded).toEqual({ start: false, end: false })
})
