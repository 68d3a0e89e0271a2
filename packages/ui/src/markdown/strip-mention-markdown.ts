const mentionLink = /(?<!\\)\[(@?(?:\\.|[^\]\\])+)\]\(mention:\/\/\w+\/[^)]+\)/gs

/** Shows mentions as their names, for texts that are not drawn as Markdown. */
export const stripMentionMarkdown = (markdown: string): string =>
  markdown.includes('](mention://')
    ? markdown.replaceAll(mentionLink, (_link, name: string) => name.replaceAll(/\\([[\]])/g, '$1'))
    : markdown
