import type { Session } from './devtools.ts'
import { decode } from './codec.ts'
import type { KeyInput, PageSettings } from './messages.ts'
import { askAddress, tellAddress, worldName } from './page-messages.ts'
import { secret } from './server.ts'
import { hasCloseButton } from './settings.ts'

declare const MAIN_WORLD_SCRIPT: string
declare const PRELOAD_WORLD_SCRIPT: string

export interface PageScripts {
  page: number
  /** The source of the application's preload script, if it has one. */
  preload: string | undefined
  arguments: string[]
  /** Receives the keys pressed in frames that can't be shortcuts. The application can't prevent them. */
  onFrameKey: (input: KeyInput) => void
}

/**
 * Runs our scripts at the start of every document. Await the result before the first page is loaded. Otherwise that page
 * could start without the scripts, or without what earlier commands of this session have set up.
 */
export function installPageScripts(
  protocol: Session,
  { page, preload, onFrameKey, ...scripts }: PageScripts,
): Promise<unknown> {
  const crossing = `${secret}-${page}`
  const settings: PageSettings = {
    page,
    crossing,
    askAddress,
    tellAddress,
    hasCloseButton: hasCloseButton(),
    arguments: [process.execPath, ...scripts.arguments],
    process: { platform: process.platform, arch: process.arch, versions: { ...process.versions }, env: {} },
  }
  const run = preload === undefined ? 'undefined' : `function (require, module, exports, process) {${preload}\n}`
  const mainWorld = `{const crossing = ${JSON.stringify(crossing)};${MAIN_WORLD_SCRIPT}}`
  const preloadWorld = `{const settings = ${JSON.stringify(settings)}; const preload = ${run};${PRELOAD_WORLD_SCRIPT}}`

  guardFrames(protocol, preloadWorld, onFrameKey)
  protocol.tell('Page.addScriptToEvaluateOnNewDocument', { source: mainWorld })
  return protocol.send('Page.addScriptToEvaluateOnNewDocument', { source: preloadWorld, worldName })
}

/** Adds our scripts to cross-origin frames, which run in separate processes. They are needed there to handle keys. */
function guardFrames(protocol: Session, source: string, onFrameKey: PageScripts['onFrameKey']): void {
  const name = 'desktopShellFrameKey'
  protocol.on('Runtime.bindingCalled', (call) => {
    if (call.name === name) onFrameKey(decode(call.payload) as KeyInput)
  })
  protocol.tell('Runtime.addBinding', { name, executionContextName: worldName })
  protocol.on('Target.attachedToTarget', ({ sessionId }) => {
    const frame = protocol.child(sessionId)
    frame.tell('Page.enable')
    frame.tell('Runtime.enable')
    frame.tell('Page.addScriptToEvaluateOnNewDocument', { source, worldName, runImmediately: true })
    guardFrames(frame, source, onFrameKey)
    frame.tell('Runtime.runIfWaitingForDebugger')
  })
  protocol.on('Target.detachedFromTarget', ({ sessionId }) => protocol.forgetChild(sessionId))
  const flags = { autoAttach: true, waitForDebuggerOnStart: true, flatten: true }
  protocol.tell('Target.setAutoAttach', { ...flags, filter: [{ type: 'iframe' }] })
}
