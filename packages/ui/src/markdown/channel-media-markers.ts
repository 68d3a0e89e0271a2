/** Removes comments that the server adds to images from messaging channels. */
export function stripChannelMediaMarkers(markdown: string): string {
  return markdown.includes('<!--') ? markdown.replace(/<!--\s*channel-media\b[^]*?-->/g, '') : markdown
}
