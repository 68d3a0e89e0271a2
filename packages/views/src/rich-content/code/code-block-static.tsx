import { cn } from '@quorvel/core/lib/cn.ts'
import { useMemo, type CSSProperties } from 'react'
import { escapeHtml, highlightCodeHtml, highlightToLines, numberedLinesHtml } from '../highlight-code.ts'

interface CodeBlockStaticProps {
  language?: string | undefined
  body: string
  className?: string
  lineNumbers?: boolean
  /** Only counts with line numbers. */
  wrap?: boolean
}

/** The last line feed ends the last line, and starts no other. */
export const withoutLastBreak = (text: string): string => text.replace(/\n$/, '')

/** The HTML of a text, highlighted if possible. */
export function codeHtml(text: string, language: string | undefined): string {
  try {
    return highlightCodeHtml(text, language)
  } catch {
    return escapeHtml(text)
  }
}

function numberedLines(text: string, language: string | undefined) {
  const lines = highlightToLines(text, language) ?? text.split('\n').map(escapeHtml)
  return { html: numberedLinesHtml(lines), digits: String(lines.length).length }
}

/** Source code to read, as it looks in the editor. */
export function CodeBlockStatic({
  language,
  body,
  className,
  lineNumbers = false,
  wrap = false,
}: CodeBlockStaticProps) {
  const { html, digits } = useMemo(() => {
    const text = withoutLastBreak(body)
    return lineNumbers ? numberedLines(text, language) : { html: codeHtml(text, language), digits: 0 }
  }, [body, language, lineNumbers])
  return (
    <pre
      className={cn('code-block', lineNumbers && 'numbered-lines', className)}
      data-wrap={lineNumbers && wrap ? '' : undefined}
      style={lineNumbers ? ({ '--line-digits': digits } as CSSProperties) : undefined}
    >
      {/* The highlighter has escaped the text. */}
      <code className={cn('hljs', language && `language-${language}`)} dangerouslySetInnerHTML={{ __html: html }} />
    </pre>
  )
}
