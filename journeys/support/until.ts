/** Repeats a check until it returns a value. After the time limit it throws an error that contains `what`. */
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
