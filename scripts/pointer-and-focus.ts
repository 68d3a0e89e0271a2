import { beforeEach } from 'vitest'
import { cdp } from 'vitest/browser'

/** The page's types lack this method of the browser driver's session. */
const session = cdp() as unknown as { send: (method: string, params: object) => Promise<unknown> }

// Test files that run one after another in the same page share its pointer. An element that a test renders under the
// pointer would count as hovered.
await session.send('Input.dispatchMouseEvent', { type: 'mouseMoved', x: -1, y: -1 })

// Tests run in an `iframe`. While a diagram loads, its own `iframe` can take the focus away from the tests. The next test would then
// start without the focus.
beforeEach(() => window.focus())
