import { cdp } from 'vitest/browser'

/** The page's types lack this method of the browser driver's session. */
const session = cdp() as unknown as { send: (method: string, params: object) => Promise<unknown> }

// Test files that run one after another in the same page share its pointer. An element that a test renders under the
// pointer would count as hovered.
await session.send('Input.dispatchMouseEvent', { type: 'mouseMoved', x: -1, y: -1 })
