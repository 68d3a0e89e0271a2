import { cn } from '@quorvel/core/lib/cn.ts'
import { wideGap } from '@quorvel/ui/markdown/wide-gap.ts'
import { useMemo, type CSSProperties } from 'react'
import { escapeHtml, highlightCodeHtml, highlightToLines, numberedLinesHtml } from '../highlight-code.ts'

interface CodeBlockStaticProps {
  language?: string | undefined
  body: string
  className?: string
  lineNumbers?: boolean
  /** Whether long lines wrap. Only has an effect with line numbers. */
  wrap?: boolean
}

/** Removes a trailing line feed, because it would add an empty line. */
const withoutLastBreak = (text: string): string => text.replace(/\n$/, '')

/** Returns the text as HTML, highlighted if the language is known. */
function codeHtml(text: string, language: string | undefined): string {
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

/** A read-only code block that looks like that of the editor. */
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
      className={cn(
        'code-block',
        lineNumbers && 'numbered-lines',
        wideGap.test(body) && 'wrap-anywhere whitespace-pre-wrap',
        className,
      )}
      data-wrap={lineNumbers && wrap ? '' : undefined}
      style={lineNumbers ? ({ '--line-digits': digits } as CSSProperties) : undefined}
    >
      {/* Safe, because the highlighter has escaped the text. */}
      <code className={cn('hljs', language && `language-${language}`)} dangerouslySetInnerHTML={{ __html: html }} />
    </pre>
  )
}
