/** Converts the older syntax for mentions, `[@ id="…" label="…"]`, to the current one. */
export function preprocessMentionShortcodes(text: string): string {
  if (!text.includes('[@ ')) return text
  return text.replace(/\[@\s+([^\]]*)\]/g, (shortcode, attributes: string) => {
    const { id, label } = Object.fromEntries(
      Array.from(attributes.matchAll(/(\w+)="([^"]*)"/g), ([, name, value]) => [name!, value!]),
    )
    return id && label ? `[@${label}](mention://member/${id})` : shortcode
  })
}
