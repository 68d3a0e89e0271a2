import { cdp } from 'vitest/browser'

export interface Place {
  x: number
  y: number
}

export const middleOf = (element: Element): Place => {
  const { left, top, width, height } = element.getBoundingClientRect()
  return { x: left + width / 2, y: top + height / 2 }
}

export const nextFrame = () => new Promise((resolve) => requestAnimationFrame(resolve))

/** The page's types lack this method of the browser driver's session. */
type Session = { send: (method: string, params: object) => Promise<unknown> }

/** Tests run in a frame of the page that can be scaled down, so coordinates must be converted. */
function inWindow({ x, y }: Place): Place {
  const shown = window.frameElement?.getBoundingClientRect() ?? new DOMRect(0, 0, innerWidth, innerHeight)
  return { x: shown.left + (x * shown.width) / innerWidth, y: shown.top + (y * shown.height) / innerHeight }
}

async function send(type: 'mousePressed' | 'mouseMoved' | 'mouseReleased', at: Place, buttons: number) {
  await (cdp() as unknown as Session).send('Input.dispatchMouseEvent', {
    type,
    ...inWindow(at),
    button: 'left',
    buttons,
    clickCount: 1,
  })
  await nextFrame()
}

/** Simulates a real mouse through the browser, so that pointer capture, clicks and native drags work as for users. */
export const mouse = {
  async press(at: Place) {
    await send('mouseMoved', at, 0)
    await send('mousePressed', at, 1)
  },
  /** Presses where the pointer has only just arrived, so that the page had no time to render what the hover changes. */
  pressAtOnce: (at: Place) => send('mousePressed', at, 1),
  async move(from: Place, to: Place, steps = 8) {
    for (let step = 1; step <= steps; step += 1) {
      const part = step / steps
      await send('mouseMoved', { x: from.x + (to.x - from.x) * part, y: from.y + (to.y - from.y) * part }, 1)
    }
    await nextFrame()
  },
  release: (at: Place) => send('mouseReleased', at, 0),
}

/** Touches the screen like a finger, without a pointer that has hovered there before. */
export async function tap(at: Place): Promise<void> {
  const browser = cdp() as unknown as Session
  await browser.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: [inWindow(at)] })
  await browser.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] })
}
