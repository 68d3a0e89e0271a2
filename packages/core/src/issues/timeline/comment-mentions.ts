export interface MentionInText {
  label: string
  type: string
  id: string
}

const mentionLink = /(?<!\\)\[@?((?:\\.|[^\]\\])+)\]\(mention:\/\/(\w+)\/([^)]+)\)/gs

/** The mention links of a text, in order. */
export function parseMentions(markdown: string): MentionInText[] {
  if (!markdown.includes('](mention://')) return []
  return Array.from(markdown.matchAll(mentionLink), ([, label = '', type = '', id = '']) => ({
    label: label.replaceAll(/\\(.)/gs, '$1'),
    type,
    id,
  }))
}

/** Mention labels, keyed by `type:id`. */
export const mentionLabelsByTarget = (markdown: string): Map<string, string> =>
  new Map(parseMentions(markdown).map(({ type, id, label }) => [`${type}:${id}`, label]))
