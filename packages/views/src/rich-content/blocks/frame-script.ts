/**
 * A script element that calls a function within a framed document. The function is sent as text: it must use nothing but its arguments,
 * which travel as JSON, and globals.
 */
export function frameScript<Args extends unknown[]>(run: (...args: Args) => void, ...args: Args): string {
  // No argument may end the script element early.
  const given = args.map((arg) => JSON.stringify(arg).replaceAll('<', String.raw`\u003c`))
  return `<script>(${run.toString()})(${given.join()})</script>`
}

/** Splits a document after its doctype, which must stay first. White space and comments may precede it. */
export function splitAtDoctype(html: string): [doctype: string, rest: string] {
  const [doctype = ''] = /^\s*(?:<!--[^]*?-->\s*)*<!doctype[^>]*>/i.exec(html) ?? []
  return [doctype, html.slice(doctype.length)]
}
