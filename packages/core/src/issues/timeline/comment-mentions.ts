export interface MentionInText {
  label: string
  type: string
  id: string
}

const mentionLink = /(?<!\\)\[@?((?:\\.|[^\]\\])+)\]\(mention:\/\/(\w+)\/([^)]+)\)/gs

/** Whom and what a text mentions, in the order of the text. */
export function parseMentions(markdown: string): MentionInText[] {
  if (!markdown.includes('](mention://')) return []
  return Array.from(markdown.matchAll(mentionLink), ([, label = '', type = '', id = '']) => ({
    label: label.replaceAll(/\\(.)/gs, '$1'),
    type,
    id,
  }))
}

/** What a text calls those that it mentions, by `type:id`. */
export const mentionLabelsByTarget = (markdown: string): Map<string, string> =>
  new Map(parseMentions(markdown).map(({ type, id, label }) => [`${type}:${id}`, label]))
