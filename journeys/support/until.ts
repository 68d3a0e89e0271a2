/**
 * How many milliseconds a journey waits for a condition before it fails. Opening several windows takes long on a busy
 * machine.
 */
export const waitLimit = 120_000

/** Repeats a check until it returns a value. After the time limit it throws an error that contains `what`. */
export async function until<Value>(
  what: string,
  look: () => Promise<Value | undefined | null | false | ''> | Value | undefined | null | false | '',
): Promise<Value> {
  const end = Date.now() + waitLimit
  for (;;) {
    const value = await look()
    if (value) return value
    if (Date.now() > end) throw new Error(`Waited ${waitLimit / 1000} s in vain for ${what}`)
    await new Promise((resolve) => setTimeout(resolve, 20))
  }
}
