import type { Session } from './devtools.ts'
import type { PageSettings } from './messages.ts'
import { askAddress, tellAddress, worldName } from './page-messages.ts'
import { secret } from './server.ts'
import { hasCloseButton } from './settings.ts'

declare const MAIN_WORLD_SCRIPT: string
declare const PRELOAD_WORLD_SCRIPT: string

export interface PageScripts {
  page: number
  /** The text of the application's preload script, if it has one. */
  preload: string | undefined
  arguments: string[]
}

/** Has every document of the page begin with our scripts. Resolves when that is sure: a navigation could overtake them. */
export function installPageScripts(protocol: Session, { page, preload, ...scripts }: PageScripts): Promise<unknown> {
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

  protocol.tell('Page.addScriptToEvaluateOnNewDocument', { source: mainWorld })
  const installed = protocol.send('Page.addScriptToEvaluateOnNewDocument', { source: preloadWorld, worldName })
  guardFrames(protocol, preloadWorld)
  return installed
}

/** Frames with another origin run in processes of their own, where the page's scripts do not reach. They need them for keys. */
function guardFrames(protocol: Session, source: string): void {
  protocol.on('Target.attachedToTarget', ({ sessionId }) => {
    const frame = protocol.child(sessionId)
    frame.tell('Page.enable')
    frame.tell('Page.addScriptToEvaluateOnNewDocument', { source, worldName, runImmediately: true })
    guardFrames(frame, source)
    frame.tell('Runtime.runIfWaitingForDebugger')
  })
  protocol.on('Target.detachedFromTarget', ({ sessionId }) => protocol.forgetChild(sessionId))
  const flags = { autoAttach: true, waitForDebuggerOnStart: true, flatten: true }
  protocol.tell('Target.setAutoAttach', { ...flags, filter: [{ type: 'iframe' }] })
}
