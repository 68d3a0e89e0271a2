const mentionLink = /(?<!\\)\[(@?(?:\\.|[^\]\\])+)\]\(mention:\/\/\w+\/[^)]+\)/gs

/** Replaces mentions by their names, for texts that aren't rendered as Markdown. */
export const stripMentionMarkdown = (markdown: string): string =>
  markdown.includes('](mention://')
    ? markdown.replaceAll(mentionLink, (_link, name: string) => name.replaceAll(/\\([[\]])/g, '$1'))
    : markdown
