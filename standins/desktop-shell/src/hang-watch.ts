import { setTimeout as wait } from 'node:timers/promises'
import { settings } from './settings.ts'
import type { WebContents } from './web-contents.ts'

/** Pings a page regularly and reports when it stops responding and when it responds again. */
export async function watchForHangs(page: WebContents, tell: (isHung: boolean) => void): Promise<void> {
  let endWait = () => {}
  page.on('render-process-gone', () => endWait())
  while (!page.isDestroyed()) {
    const gone = new Promise<void>((resolve) => (endWait = resolve))
    const answered = Promise.race([page.answers(), gone]).then(
      () => true,
      () => true,
    )
    const within = (time: number) => Promise.race([answered, wait(time, false, { ref: false })])
    // Checked twice: after a long task of this process, the timeout can fire before a response that has already arrived is
    // processed.
    if (!(await within(settings.hangAfter)) && !(await within(100))) {
      tell(true)
      await answered
      tell(false)
    }
    await wait(Math.min(1000, settings.hangAfter), undefined, { ref: false })
  }
}
