import { PassThrough } from 'node:stream'
import { expect, it } from 'vitest'
import { DevTools } from './devtools.ts'

it('lets code that awaits a message run before the next one is handled', async () => {
  const fromBrowser = new PassThrough()
  const page = new DevTools(new PassThrough(), fromBrowser).session()
  const order: string[] = []
  const answered = new Promise<void>((resolve) => page.on('Page.answer', () => resolve()))
  const goneOn = new Promise<void>((resolve) => {
    page.on('Page.goOn', () => {
      order.push('next message')
      resolve()
    })
  })
  void answered.then(() => order.push('code that waited'))

  fromBrowser.write('{"method":"Page.answer"}\0{"method":"Page.goOn"}\0')
  await goneOn
  expect(order).toEqual(['code that waited', 'next message'])
})
