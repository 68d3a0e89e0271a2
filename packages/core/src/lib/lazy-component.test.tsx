import { Component, type ReactNode } from 'react'
import { expect, it, vi } from 'vitest'
import { render } from 'vitest-browser-react'
import { lazyComponent } from './lazy-component.tsx'

const code = { default: ({ name }: { name: string }) => <p>Hello, {name}</p> }

class Boundary extends Component<{ children: ReactNode }, { error?: Error }> {
  override state: { error?: Error } = {}
  static getDerivedStateFromError = (error: Error) => ({ error })
  override render = () => this.state.error?.message ?? this.props.children
}

it('waits for its code once, and not at all after a preload', async () => {
  const arrival = Promise.withResolvers<typeof code>()
  const read = vi.fn<() => Promise<typeof code>>(() => arrival.promise)
  const Waiting = vi.fn<() => string>(() => 'Soon')
  const Greeting = lazyComponent(read, Waiting)
  const first = await render(<Greeting name="Mira" />)
  expect(first.container.textContent).toBe('Soon')
  arrival.resolve(code)
  await Greeting.preload()
  await expect.poll(() => first.container.textContent).toBe('Hello, Mira')

  Waiting.mockClear()
  const second = await render(<Greeting name="Ana" />)
  expect(second.container.textContent).toBe('Hello, Ana')
  expect(Waiting).not.toHaveBeenCalled()
  expect(read).toHaveBeenCalledOnce()
})

it('shows a failure in the boundary, and tries again with the very next mount', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const read = vi.fn<() => Promise<typeof code>>().mockRejectedValue(new Error('No code'))
  const Greeting = lazyComponent(read)
  const mount = (key: number) => (
    <Boundary key={key}>
      <Greeting name="Mira" />
    </Boundary>
  )
  await Greeting.preload()
  const { container, rerender } = await render(mount(1))
  await expect.poll(() => container.textContent).toBe('No code')

  read.mockResolvedValue(code)
  await rerender(mount(2))
  await expect.poll(() => container.textContent).toBe('Hello, Mira')
})
