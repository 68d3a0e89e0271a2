/*
 * Mounts the panel in a browser with a stubbed daemon bridge, feeds it log lines and times their
 * appearance. The panel's own subscription hands over the listener that the loop calls, so it must
 * be mounted before the clock starts.
 */
import { QueryClient, QueryClientProvider } from '@tanstack/react-query'
import type { DaemonAPI } from '@quorvel/core/desktop/bridge.ts'
import { I18nProvider } from '@quorvel/core/i18n/i18n-provider.tsx'
import { loadTexts } from '@quorvel/core/locales/load-texts.ts'
import { TooltipProvider } from '@quorvel/ui/components/tooltip.tsx'
import { vi } from 'vitest'
import { render } from 'vitest-browser-react'
import { page } from 'vitest/browser'
import '../../app.css'
import { DaemonPanel } from './daemon-panel.tsx'

/** Measures the milliseconds until this number of lines, arriving at once, is rendered. */
export async function measureLog(count: number): Promise<number> {
  let hear = (_line: string) => {}
  const daemon: Partial<DaemonAPI> = {
    startLogStream() {},
    stopLogStream() {},
    onLogLine(listener) {
      hear = listener
      return () => {}
    },
  }
  // Must precede rendering, because the panel looks up the bridge when its effect runs.
  vi.stubGlobal('daemonAPI', daemon)
  const screen = await render(
    <I18nProvider locale="en" resources={await loadTexts('en')}>
      <QueryClientProvider client={new QueryClient()}>
        <TooltipProvider>
          <DaemonPanel open onOpenChange={() => {}} status={{ state: 'running' }} runtimeCount={1} />
        </TooltipProvider>
      </QueryClientProvider>
    </I18nProvider>,
  )
  const log = page.getByRole('log')
  await vi.waitFor(() => log.element())
  const start = performance.now()
  // The number makes each message different, so no lines are folded into a group.
  for (let at = 1; at <= count; at += 1)
    hear(`2027-01-04T09:00:00.000Z INFO  Step ${at} of the work try=${at} port=41000`)
  const isDrawn = () => log.element().textContent?.includes(`Step ${count} of`)
  while (!isDrawn()) await new Promise(requestAnimationFrame)
  // Frame callbacks run before painting, so one more frame lets the finished rows be painted
  // first.
  await new Promise(requestAnimationFrame)
  const taken = performance.now() - start
  await screen.unmount()
  return taken
}
