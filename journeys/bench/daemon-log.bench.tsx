import { it } from 'vitest'
import { measureLog } from '../../apps/desktop/src/renderer/daemon/log/log.bench.tsx'
import { figure } from './figure.ts'

it('draws a log', async () => {
  await measureLog(200) // warm-up, because the first run includes the compilation of the code
  figure('Daemon log: 2,000 lines appended at once', await measureLog(2000), 'ms', 3000)
})
