/** Waits for what takes a moment: asks again until there is a value. Names what was missing when time is up. */
export async function until<Value>(
  what: string,
  look: () => Promise<Value | undefined | null | false | ''> | Value | undefined | null | false | '',
  within = 30_000,
): Promise<Value> {
  const end = Date.now() + within
  for (;;) {
    const value = await look()
    if (value) return value
    if (Date.now() > end) throw new Error(`Waited ${within / 1000} s in vain for ${what}`)
    await new Promise((resolve) => setTimeout(resolve, 20))
  }
}
