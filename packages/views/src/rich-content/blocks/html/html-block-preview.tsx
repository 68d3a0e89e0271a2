/*
 * Turns the source of an HTML block into the document for its frame, and connects that frame to
 * the controls around it. A layout effect builds the document when the displayed source or the
 * theme changes. The result stays in state beside its source, and the body gets it if that source
 * is still the displayed one. Height and errors come back through callbacks into state, which the
 * surrounding block receives.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useThemeVersion } from '../../../appearance/use-theme-version.ts'
import { readEmbedTheme } from '../../../appearance/embed-theme.ts'
import { useEffectEvent, useLayoutEffect, useRef, useState } from 'react'
import type { DynamicBlockEditing, DynamicBlockError } from '../dynamic-block-props.ts'
import { DynamicBlock } from '../dynamic-block.tsx'
import { useValueWhileVisible } from '../use-value-while-visible.ts'
import { expectedBodyHeight, HtmlBlockBody } from './html-block-body.tsx'
import {
  buildHtmlBlockDocument,
  HTML_BLOCK_EMBED_OPTIONS,
  htmlBlockTheme,
  mentionsThemeTokens,
  NO_HTML_BLOCK_THEME,
} from './html-block-document.ts'

interface HtmlBlockPreviewProps {
  html: string
  title?: string | undefined
  editing?: DynamicBlockEditing | undefined
}

/** Shows the code of an HTML block as a page. */
export function HtmlBlockPreview({ html, title, editing }: HtmlBlockPreviewProps) {
  const { t } = useT('editor')
  const host = useRef<HTMLDivElement>(null)
  const themeVersion = useThemeVersion()
  const [fullscreen, setFullscreen] = useState(false)
  const [error, setError] = useState<DynamicBlockError>()
  const [reloadKey, setReloadKey] = useState(0)
  // The source is kept beside its document, so a render whose source is already newer passes no
  // document instead of an outdated one.
  const [built, setBuilt] = useState<{ markup: string; text: string }>()
  // The preview counts as visible without an editor, in the editor's preview view, and in
  // fullscreen whatever the view is.
  const shown = useValueWhileVisible(html, !editing || editing.view === 'preview' || fullscreen)
  const [bodyHeight, setBodyHeight] = useState(() => expectedBodyHeight(shown))

  // As an effect event, this reads the latest built document without making it a dependency. The
  // version isn't used here. It is an argument because a change of theme must run the effect
  // again.
  const build = useEffectEvent((markup: string, _themeVersion: number) => {
    // Without a token name in the source, the theme is a constant, so a change of theme yields the
    // same text and stops at the comparison below.
    const theme = mentionsThemeTokens(markup)
      ? htmlBlockTheme(readEmbedTheme(host.current, HTML_BLOCK_EMBED_OPTIONS))
      : NO_HTML_BLOCK_THEME
    const text = buildHtmlBlockDocument(markup, theme)
    // Don't reload the page if a change of theme doesn't affect its document.
    if (text === built?.text) return
    setBuilt({ markup, text })
    setError(undefined)
  })
  // By the time a layout effect runs, the host element exists, and the theme is read from it.
  useLayoutEffect(() => build(shown, themeVersion), [shown, themeVersion])

  const reload = () => {
    setError(undefined)
    // The document's text is the same after a reload, so a new key has to signal it.
    setReloadKey((count) => count + 1)
  }
  return (
    <div ref={host} className="contents">
      <DynamicBlock
        kind="html"
        title={title}
        source={html}
        error={error}
        onFullscreen={() => setFullscreen(true)}
        onReload={reload}
        fullscreen={fullscreen}
        bodyHeight={bodyHeight}
        editing={editing}
        preview={({ active, collapsed }) => (
          <HtmlBlockBody
            key={shown}
            html={shown}
            srcDoc={built?.markup === shown ? built.text : undefined}
            title={t(($) => $.code_block.html_preview)}
            {...{ active, fullscreen, collapsed, reloadKey }}
            onReload={reload}
            onFullscreenChange={setFullscreen}
            onBodyHeightChange={setBodyHeight}
            onError={setError}
          />
        )}
      />
    </div>
  )
}
