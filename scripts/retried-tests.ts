import type { Reporter, TestCase } from 'vitest/node'

/** Lists the tests that passed only on the second attempt, with the error of the first, so that they can be fixed. */
export class RetriedTests implements Reporter {
  readonly #names: string[] = []

  onTestCaseResult(test: TestCase): void {
    if (!test.diagnostic()?.flaky) return
    const error = test.result().errors?.[0]
    // Some matchers, such as `toHaveFocus`, print the expected element first and the actual one last.
    const reason = error?.message
      .trim()
      .replace(/\s+/g, ' ')
      .replace(/^(.{400}).+(.{400})$/, '$1 … $2')
    const line = error?.stacks?.find(({ file }) => file.endsWith(test.module.relativeModuleId))?.line
    this.#names.push(`${test.module.relativeModuleId}:${line} > ${test.fullName} (${reason})`)
    if (error?.diff) console.log(error.diff)
  }
  onTestRunEnd(): void {
    for (const name of this.#names) console.log(`Passed only at its second try: ${name}`)
  }
}
