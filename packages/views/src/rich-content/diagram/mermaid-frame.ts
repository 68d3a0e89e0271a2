import { recordOf } from '@quorvel/core/lib/is-record.ts'
import type { Mermaid, MermaidConfig } from 'mermaid'
import { frameScript } from '../blocks/frame-script.ts'
import { DIAGRAM_FONT } from './diagram-theme.ts'

export interface Drawing {
  /** Prefixes the ids of the diagram's elements. */
  id: string
  chart: string
  config: MermaidConfig
}

/** Runs in the frame. The first message is Mermaid's script, each other one a diagram. */
function drawOnRequest(): void {
  // Mermaid waits for the images in a diagram, and all later diagrams wait for that one.
  const decode = Image.prototype.decode
  Image.prototype.decode = function decodeInTime() {
    return Promise.race([decode.call(this), new Promise<void>((_, reject) => setTimeout(reject, 5000))])
  }
  addEventListener('message', async ({ source, data, ports: [answer] }: MessageEvent<string | Drawing>) => {
    // The pages of HTML blocks can send messages to this frame, too.
    if (source !== parent) return
    if (typeof data === 'string') {
      document.head.appendChild(document.createElement('script')).text = data
      return
    }
    const { mermaid } = globalThis as unknown as { mermaid: Mermaid }
    try {
      mermaid.initialize(data.config)
      const { svg } = await mermaid.render(data.id, data.chart)
      answer!.postMessage({ svg })
    } catch (error) {
      answer!.postMessage({ message: (error as Partial<Error> | undefined)?.message })
    }
  })
}

/** Mermaid as a text, because a sandboxed frame can't load the application's files. */
const loadScript = () => import('mermaid/dist/mermaid.min.js?raw').then(({ default: script }) => script)

/** Starts Mermaid in a frame. */
async function start(frame: HTMLIFrameElement, script: string): Promise<Window> {
  const hasLoaded = () => new Promise((resolve) => frame.addEventListener('load', resolve, { once: true }))
  frame.src = '/framed-document.html'
  frame.sandbox.add('allow-scripts')
  frame.inert = true
  // Chromium pauses the animation frames of a frame that is hidden or empty, and some diagrams wait for one.
  frame.style.cssText = 'position:fixed;top:0;left:0;width:100vw;height:1px;border:0;opacity:0'
  document.body.append(frame)
  await hasLoaded()
  const stage = frame.contentWindow!
  stage.postMessage(
    `<!doctype html><body style="margin:0;font-family:${DIAGRAM_FONT}">${frameScript(drawOnRequest)}`,
    '*',
  )
  await hasLoaded()
  stage.postMessage(script, '*')
  return stage
}

async function draw(stage: Window, drawing: Drawing): Promise<string> {
  const { port1, port2 } = new MessageChannel()
  const answer = new Promise<MessageEvent>((resolve) => port1.addEventListener('message', resolve, { once: true }))
  port1.start()
  stage.postMessage(drawing, '*', [port2])
  const { svg, message } = recordOf((await answer).data)
  if (typeof svg === 'string') return svg
  throw new Error(typeof message === 'string' ? message : 'Failed to render Mermaid diagram')
}

/** How long the frame stays after the last request. A diagram that takes longer is given up. */
const FRAME_LIFETIME_MS = 30_000

let current: { frame: HTMLIFrameElement; stage: Promise<Window> } | undefined
let removal: ReturnType<typeof setTimeout> | undefined

/**
 * Draws a diagram in a sandboxed frame, which runs in another process. A few words can describe a diagram that takes minutes, and
 * the window must stay usable meanwhile. In the page, the styles of a diagram could also match what people have typed, such as a
 * password, and load an image for each match. Only one diagram can be drawn at a time.
 */
export async function drawInFrame(drawing: Drawing): Promise<string> {
  const script = await loadScript()
  if (!current) {
    const frame = document.createElement('iframe')
    current = { frame, stage: start(frame, script) }
  }
  const { frame, stage } = current
  const late = Promise.withResolvers<never>()
  clearTimeout(removal)
  removal = setTimeout(() => {
    // Chromium ends the process with the last sandboxed frame, even if a script in it never ends.
    frame.remove()
    current = undefined
    late.reject(new Error('This diagram takes too long to draw'))
  }, FRAME_LIFETIME_MS)
  const ready = await Promise.race([stage, late.promise])
  // All frames load again if one of them sends too many messages to the page (`frame-messages.ts`). This frame then has no Mermaid any
  // more, so the diagram is drawn in a new one.
  const reload =
    frame.contentWindow === ready &&
    new Promise<false>((resolve) => frame.addEventListener('load', () => resolve(false), { once: true }))
  const svg = await Promise.race([draw(ready, drawing), late.promise, reload])
  if (svg !== false) return svg
  frame.remove()
  if (current?.frame === frame) current = undefined
  return drawInFrame(drawing)
}
