declare global {
  /** Sends a small JSON object to the application. Only exists in framed documents, see `framed-document.html`. */
  function reportToApplication(message: object): void
}

/**
 * Returns a script element that calls a function inside a framed document. The function is sent as source code, so
 * it may only use its arguments, which are sent as JSON, and globals.
 */
export function frameScript<Args extends unknown[]>(run: (...args: Args) => void, ...args: Args): string {
  // An argument must not contain "</script>".
  const given = args.map((arg) => JSON.stringify(arg).replaceAll('<', String.raw`\u003c`))
  return `<script>(${run.toString()})(${given.join()})</script>`
}

/** Splits a document after its doctype, which must stay at the start. Whitespace and comments can precede it. */
export function splitAtDoctype(html: string): [doctype: string, rest: string] {
  const [doctype = ''] = /^\s*(?:<!--[^]*?-->\s*)*<!doctype[^>]*>/i.exec(html) ?? []
  return [doctype, html.slice(doctype.length)]
}
