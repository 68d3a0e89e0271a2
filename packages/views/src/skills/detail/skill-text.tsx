import { useT } from '@quorvel/core/lib/use-t.ts'
import { readableMarkdown } from '@quorvel/core/skills/archive/frontmatter.ts'
import { useMemo } from 'react'
import { RichContent } from '../../rich-content/rich-content.tsx'

interface SkillTextProps {
  content: string
  /** Shown beside the text. */
  name?: string
  description?: string
}

/** A Markdown file of a skill, rendered for people who decide whether agents may use it. */
export function SkillText({ content, name = '', description = '' }: SkillTextProps) {
  const { t } = useT('skills')
  const text = useMemo(
    () => readableMarkdown(content, { name: name.trim(), description: description.trim() }),
    [content, name, description],
  )
  return text.trim() === '' ? (
    <p className="text-muted-foreground">{t(($) => $.file_viewer.no_content)}</p>
  ) : (
    <RichContent content={text} density="document" isInFull />
  )
}
