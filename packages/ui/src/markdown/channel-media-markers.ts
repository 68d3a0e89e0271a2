/** Removes the comments in which the server notes from which messaging channel a picture came. Nobody wrote them. */
export function stripChannelMediaMarkers(markdown: string): string {
  return markdown.includes('<!--') ? markdown.replace(/<!--\s*channel-media\b[^]*?-->/g, '') : markdown
}
