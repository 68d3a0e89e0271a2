/*
 * Draws a code block and colours it if its language is registered with the highlighter. The
 * highlighter returns a tree of tokens, which `draw` turns into nested spans. Without a known
 * language, the code stays a plain string.
 */
import { createElement, Fragment, useMemo, type ReactNode } from 'react'
import { codeLowlight, type CodeGrammars } from '../editor/extensions/code-block/code-lowlight.ts'

type Token = ReturnType<CodeGrammars['highlight']>['children'][number]

const draw = (tokens: readonly Token[]): ReactNode =>
  tokens.map((token, at) => {
    if (token.type === 'text') return <Fragment key={at}>{token.value}</Fragment>
    if (token.type !== 'element') return null
    const classes = token.properties['className']
    return createElement(
      'span',
      { key: at, className: Array.isArray(classes) ? classes.join(' ') : '' },
      draw(token.children as Token[]),
    )
  })

export function RichCodeBlock({ code, language }: { code: string; language: string | undefined }) {
  // Highlighting runs during rendering, so its result is kept until the code or language changes.
  const coloured = useMemo(
    () =>
      language && codeLowlight.registered(language) ? draw(codeLowlight.highlight(language, code).children) : code,
    [code, language],
  )
  return (
    <pre>
      <code {...(language && { className: `language-${language}` })}>{coloured}</code>
    </pre>
  )
}
