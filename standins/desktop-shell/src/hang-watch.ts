import { setTimeout as wait } from 'node:timers/promises'
import { settings } from './settings.ts'
import type { WebContents } from './web-contents.ts'

/** Asks a page for a sign of life now and then, and tells when it stops answering and when it answers again. */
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
    // Asked twice, because after a long task of this process the timer comes before an answer that lies ready.
    if (!(await within(settings.hangAfter)) && !(await within(100))) {
      tell(true)
      await answered
      tell(false)
    }
    await wait(Math.min(1000, settings.hangAfter), undefined, { ref: false })
  }
}
