import type { Reporter, TestCase } from 'vitest/node'

/** Prints only the measured values, and the errors of failed measurements. */
export const plainReporter: Reporter = {
  onUserConsoleLog: ({ content }) => void process.stdout.write(`${content.trimEnd()}\n`),
  onTestCaseResult(test: TestCase) {
    const { errors = [] } = test.result()
    for (const { message } of errors) console.error(`Not measured: ${test.fullName}\n  ${message}`)
  },
  onTestRunEnd(files, errors) {
    // Prints the errors that belong to no test, for example when a test file couldn't be loaded.
    for (const { message } of [...files.flatMap((file) => file.errors()), ...errors]) console.error(message)
  },
}
