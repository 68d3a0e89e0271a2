import { loadavg } from 'node:os'
import type { Reporter, TestCase } from 'vitest/node'

/** Adds the machine's load to each measured value, because values from a busy machine can't be compared. */
const withLoad = (lines: string) => lines.replaceAll(/$/gm, `  (load ${loadavg()[0]!.toFixed(1)})`)

/** Prints only the measured values, and the errors of failed measurements. */
export const plainReporter: Reporter = {
  onUserConsoleLog: ({ content }) => void process.stdout.write(`${withLoad(content.trimEnd())}\n`),
  onTestCaseResult(test: TestCase) {
    const { errors = [] } = test.result()
    for (const { message } of errors) console.error(`Not measured: ${test.fullName}\n  ${message}`)
  },
  onTestRunEnd(files, errors) {
    // Prints the errors that belong to no test, for example when a test file couldn't be loaded.
    for (const { message } of [...files.flatMap((file) => file.errors()), ...errors]) console.error(message)
  },
}
