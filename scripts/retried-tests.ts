import type { Reporter, TestCase } from 'vitest/node'

/** Names the tests that passed only at their second try, so that they get mended. */
export class RetriedTests implements Reporter {
  readonly #names: string[] = []

  onTestCaseResult(test: TestCase): void {
    if (test.diagnostic()?.flaky) this.#names.push(`${test.module.relativeModuleId} > ${test.fullName}`)
  }
  onTestRunEnd(): void {
    for (const name of this.#names) console.log(`Passed only at its second try: ${name}`)
  }
}
