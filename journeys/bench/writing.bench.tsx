import '@quorvel/ui/styles.css'
import { measurePlainField, measureTyping } from '@quorvel/views/editor/typing.bench.tsx'
import { it } from 'vitest'
import { figure, median } from './figure.ts'

it('writes in texts of any length', { timeout: 120_000 }, async () => {
  await measurePlainField(10)
  figure("The browser's own text field: key to paint", median(await measurePlainField()), 'ms')
  for (const [name, size] of Object.entries({ '10 KB': 1e4, '100 KB': 1e5, '1 MB': 1e6 })) {
    // One after another, because parallel runs would slow each other down.
    const { open, keys, newLines } = await measureTyping(size)
    figure(`Text of ${name}: opened`, open, 'ms')
    figure(`Text of ${name}: key to paint`, median(keys), 'ms', 20)
    figure(`Text of ${name}: new line to paint`, median(newLines), 'ms', 20)
    figure(`Text of ${name}: key to paint, slowest of 20`, keys.toSorted((a, b) => b - a)[keys.length / 20]!, 'ms')
  }
})
