import type { Reporter, TestCase } from 'vitest/node'

/** Shows the figures alone, and what kept one from being measured. */
export const plainReporter: Reporter = {
  onUserConsoleLog: ({ content }) => void process.stdout.write(`${content.trimEnd()}\n`),
  onTestCaseResult(test: TestCase) {
    const { errors = [] } = test.result()
    for (const { message } of errors) console.error(`Not measured: ${test.fullName}\n  ${message}`)
  },
  onTestRunEnd(_, errors) {
    for (const { message } of errors) console.error(message)
  },
}
