/*
 * Draws the viewer's toolbar and, below it, one file with an optional information column.
 * `derivePreviewState` turns `source` into the state behind the title, the download and the choice
 * of controls, and the views below read that state from `PreviewStageContext`. The reader's
 * choices of view, wrapping and page width are held here, because the toolbar changes them and the
 * body obeys them. The structured parse result is shared in the same way: it decides both whether
 * the toolbar offers a tree and what the body shows. The HTML location likewise connects the
 * address field, the reload button, the page and the new tab.
 */
import { useConfigStore } from '@quorvel/core/config/config-store.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { FileAttachment } from '@quorvel/core/types/comment.ts'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuTrigger,
} from '@quorvel/ui/components/dropdown-menu.tsx'
import { TooltipProvider } from '@quorvel/ui/components/tooltip.tsx'
import {
  CodeXml,
  Download,
  Ellipsis,
  ExternalLink,
  Info,
  LayoutGrid,
  Link,
  ListTree,
  LocateFixed,
  Monitor,
  MoveHorizontal,
  PanelTop,
  RotateCw,
  Smartphone,
  Tablet,
  WrapText,
  X,
  type LucideIcon,
} from 'lucide-react'
import { useEffect, useEffectEvent, useMemo, useState, type ComponentType, type ReactNode } from 'react'
import { attachmentIdFromStorageURL } from '../../editor/attachments/media-addresses.ts'
import { useAttachmentDownloadState, useDownloadAttachment } from '../../editor/attachments/use-download-attachment.ts'
import { openExternal } from '../../platform/open-external.ts'
import { dragsWindow, receivesClicks } from '../../platform/window-drag.ts'
import { HtmlPreviewAddress } from '../html/html-preview-address-bar.tsx'
import { HtmlPreviewBody, type HtmlFrameProps } from '../html/html-preview-body.tsx'
import { HtmlViewportFrame } from '../html/html-viewport-frame.tsx'
import { useHtmlPreviewLocation } from '../html/use-html-preview-location.ts'
import { withWidthBridge, type HtmlViewport } from '../html/viewport-width.ts'
import { ChromeButton, ChromeSegmented, SequencePager, type PreviewPaging } from './chrome-controls.tsx'
import { PreviewContent } from './preview-content.tsx'
import type { PreviewSource } from './preview-source.ts'
import { derivePreviewState } from './preview-state.ts'
import { PreviewStageContext } from './stage-parts.tsx'
import { useOpenPreviewInNewTab } from './use-open-preview-in-new-tab.ts'
import { useStructuredParse } from './text-backed-preview.tsx'

/**
 * A command that becomes an item of the "more" menu. The panel adds the key and the icon.
 */
export interface PreviewAction {
  label: string
  onSelect: () => void
}

/** Optional features of the viewer. Each control is only rendered if its property is set. */
export interface PreviewSlots {
  /**
   * Its presence alone matters: it adds the pager and tells the image view that there is one.
   * `PreviewSequenceProvider` therefore leaves it undefined for a page with a single file.
   */
  sequence?: PreviewPaging | undefined
  /**
   * Handed on to the image view. `PreviewSequenceProvider` responds by marking the image as broken
   * and, unless the image is pinned, moving to another file if one is left.
   */
  onImageError?: (() => void) | undefined
  /** True if the current image couldn't be loaded. */
  imageFailed?: boolean | undefined
  /** Shown next to the file's name. */
  titleAccessory?: ReactNode
  /**
   * The caller holds `open`, and the panel only requests a change through `onToggle`. The button
   * is there in both states, the side column only while `open` is true.
   */
  info?: { content: ReactNode; open: boolean; onToggle: () => void } | undefined
  /** Shows where the file comes from. */
  locate?: PreviewAction | undefined
  copyLink?: PreviewAction | undefined
  /** Opens a grid of all files of the page. */
  onOpenOverview?: (() => void) | undefined
}

/**
 * Only `source` is required. With nothing else set, the panel is a bar with the file's name, the
 * download button and the controls for its type, above the file itself.
 */
interface PreviewPanelProps extends PreviewSlots {
  source: PreviewSource
  /** Closes the viewer. Undefined if the panel is a separate page. */
  onClose?: (() => void) | undefined
  currentImageMetadata?: FileAttachment | undefined
  /** The component that renders HTML files. The default is `HtmlPreviewBody`. */
  HtmlFrame?: ComponentType<HtmlFrameProps> | undefined
  /** The address within an HTML file that is shown first. */
  initialHtmlAddress?: string | undefined
  /**
   * Also called after the first render with the starting address, and not only for HTML files,
   * since the effect that calls it doesn't check the kind.
   */
  onHtmlAddressChange?: ((address: string) => void) | undefined
}

/**
 * The `Record` type makes a new `HtmlViewport` value a compile error until it has an icon here.
 * The order of the entries is also the order of the buttons in the toolbar.
 */
const viewportIcons: Record<HtmlViewport, LucideIcon> = {
  fill: MoveHorizontal,
  desktop: Monitor,
  tablet: Tablet,
  phone: Smartphone,
}

/**
 * `Object.keys` is typed as `string[]`. The cast holds because the record has exactly the
 * `HtmlViewport` values as its keys.
 */
const viewports = Object.keys(viewportIcons) as HtmlViewport[]

/**
 * `shown` stands for the rendered page or tree, and `source` for the file's text.
 */
type FileView = 'shown' | 'source'

/** A bar with the file's name and controls, and the file below it. */
export function PreviewPanel({
  source,
  onClose,
  currentImageMetadata,
  HtmlFrame = HtmlPreviewBody,
  initialHtmlAddress,
  onHtmlAddressChange,
  sequence,
  onImageError,
  imageFailed,
  titleAccessory,
  info,
  locate,
  copyLink,
  onOpenOverview,
}: PreviewPanelProps) {
  const { t } = useT('editor')
  // Needed below to recognise URLs that point to stored attachments.
  const cdnDomain = useConfigStore((config) => config.cdnDomain)
  const state = derivePreviewState(source)
  const { kind, filename, attachmentId, mediaUrl, workspaceId } = state
  const fileKey = attachmentId ?? mediaUrl
  // Storing the key along with the choice makes an effect that resets it unnecessary. If the
  // reader picks `source` for file A and goes to B, the keys differ and B starts as `shown`. Back
  // at A, `source` applies again, unless a choice was made for B, because only the last choice is
  // held.
  const [chosenView, setChosenView] = useState<{ fileKey: string; view: FileView }>()
  // The choice between preview and source only applies to the file for which it was made.
  const view = chosenView?.fileKey === fileKey ? chosenView.view : 'shown'
  const setView = (next: FileView) => setChosenView({ fileKey, view: next })
  // Unlike the view, the wrapping and the page width aren't tied to a file. They carry over when
  // `source` changes while the panel stays mounted.
  const [wrap, setWrap] = useState(true)
  const [viewport, setViewport] = useState<HtmlViewport>('fill')
  // Called for every kind of file, because hooks can't be called conditionally. Only the HTML
  // controls and `renderPage` depend on it visibly; for other files the address is still passed to
  // the effect and the new tab hook.
  const htmlLocation = useHtmlPreviewLocation(initialHtmlAddress, attachmentId)
  // The effect event always sees the latest callback without being a dependency. A caller can pass
  // an inline function without causing a report on each render.
  const reportAddress = useEffectEvent((address: string) => onHtmlAddressChange?.(address))
  useEffect(() => reportAddress(htmlLocation.address), [htmlLocation.address])
  // Called outside the context provider rendered below, so it gets the state as an argument. The
  // flag is only true for structured files.
  const parsed = useStructuredParse(state, kind === 'structured')

  const downloadFile = useDownloadAttachment()
  // A file without an attachment id may still lie in the attachment storage, in which case its id
  // is taken from the URL. Only if that gives no id either does the download open the URL
  // externally.
  const storedId = attachmentId ?? attachmentIdFromStorageURL(mediaUrl, cdnDomain)
  const { downloading, handleDownload } = useAttachmentDownloadState(
    () => (storedId ? downloadFile(storedId, workspaceId) : openExternal(mediaUrl)),
    storedId ?? mediaUrl,
  )
  const openInNewTab = useOpenPreviewInNewTab(state, htmlLocation.address)

  const isHtml = kind === 'html'
  const viewportLabels: Record<HtmlViewport, string> = {
    fill: t(($) => $.attachment.viewport_fill),
    desktop: t(($) => $.attachment.viewport_desktop),
    tablet: t(($) => $.attachment.viewport_tablet),
    phone: t(($) => $.attachment.viewport_phone),
  }
  // An HTML file can always switch between page and source. A structured file can only do so once
  // it has been parsed successfully, because there is no tree before that.
  const hasViews = isHtml || (kind === 'structured' && parsed?.ok === true)
  // Has to match the cases in which `PreviewContent` shows code, or the wrap button would appear
  // without effect or be absent where it is needed. For example, a structured file that failed to
  // parse has `view` at `shown` but `hasViews` false, so the button appears. Once parsing
  // succeeds, `shown` means the tree and the button goes away.
  const showsCode = kind === 'text' || ((isHtml || kind === 'structured') && (view === 'source' || !hasViews))
  const download = () => void handleDownload()
  // Views below get the same `state` object while these three inputs are unchanged, for example
  // when only the wrapping is toggled. `download` is added outside the memo, because it is a new
  // function on each render and would defeat it.
  const stage = useMemo(
    () => ({ state: derivePreviewState(source), isDownloading: downloading, close: onClose }),
    [source, downloading, onClose],
  )
  // Without `onClose`, `locate` or `copyLink`, the matching entry is undefined and is filtered
  // out. A panel that is a page of its own thus never offers to open another tab. If no entry is
  // left, the menu button isn't rendered.
  const menuItems = [
    onClose &&
      openInNewTab && {
        key: 'tab',
        icon: ExternalLink,
        label: t(($) => $.attachment.open_in_new_tab),
        // The file moves to the tab rather than being open in both places.
        onSelect: () => {
          openInNewTab()
          onClose()
        },
      },
    locate && { key: 'locate', icon: LocateFixed, ...locate },
    copyLink && { key: 'link', icon: Link, ...copyLink },
  ].filter((item) => item !== undefined)

  // `PreviewContent` gets the file twice, as state from this context and as the `source` property.
  // Both derive from the same `source`, so they can't describe different files.
  return (
    <TooltipProvider delay={300}>
      <PreviewStageContext value={{ ...stage, download }}>
        <div className="theme-dark flex size-full flex-col text-foreground">
          <div
            className="@container/bar flex-none"
            // In a window without a title bar, the user can move the window by dragging this toolbar.
            style={onClose && dragsWindow}
          >
            <header className="flex h-14 items-center gap-2 px-3 [&>*]:[-webkit-app-region:no-drag]">
              <div className="flex min-w-0 flex-1 items-center gap-2" style={onClose && dragsWindow}>
                <h2 title={filename} className="min-w-0 truncate pl-1 text-title-sm" style={receivesClicks}>
                  {isHtml ? (
                    <HtmlPreviewAddress
                      filename={filename}
                      address={htmlLocation.address}
                      onNavigate={(address) => {
                        // An address only has a visible effect on the rendered page, so navigating
                        // while the source is shown first switches back to the page.
                        setView('shown')
                        htmlLocation.navigate(address)
                      }}
                    />
                  ) : (
                    filename
                  )}
                </h2>
                {titleAccessory && (
                  <div className="flex-none" style={receivesClicks}>
                    {titleAccessory}
                  </div>
                )}
              </div>
              {sequence && <SequencePager {...sequence} />}
              {/* `min-w-max` keeps all buttons visible. If there isn't enough space, the file's name is truncated
                  instead. */}
              <div className="flex min-w-max flex-1 items-center justify-end gap-0.5">
                {isHtml && view === 'shown' && (
                  <>
                    <ChromeButton label={t(($) => $.attachment.reload)} onClick={htmlLocation.reload}>
                      <RotateCw size={18} />
                    </ChromeButton>
                    <ChromeSegmented
                      label={t(($) => $.attachment.viewport)}
                      value={viewport}
                      onChange={setViewport}
                      options={viewports.map((value) => ({
                        value,
                        label: viewportLabels[value],
                        icon: viewportIcons[value],
                      }))}
                    />
                  </>
                )}
                {hasViews && (
                  <ChromeSegmented
                    label={t(($) => $.attachment.view)}
                    value={view}
                    onChange={setView}
                    options={[
                      isHtml
                        ? { value: 'shown', label: t(($) => $.attachment.view_page), icon: PanelTop }
                        : { value: 'shown', label: t(($) => $.attachment.view_tree), icon: ListTree },
                      { value: 'source', label: t(($) => $.attachment.view_source), icon: CodeXml },
                    ]}
                  />
                )}
                {showsCode && (
                  <ChromeButton label={t(($) => $.attachment.wrap)} pressed={wrap} onClick={() => setWrap(!wrap)}>
                    <WrapText size={18} />
                  </ChromeButton>
                )}
                {onOpenOverview && (
                  <ChromeButton label={t(($) => $.attachment.overview)} shortcutKey="G" onClick={onOpenOverview}>
                    <LayoutGrid size={18} />
                  </ChromeButton>
                )}
                {info && (
                  <ChromeButton
                    label={t(($) => $.attachment.info)}
                    shortcutKey="I"
                    pressed={info.open}
                    onClick={info.onToggle}
                  >
                    <Info size={18} />
                  </ChromeButton>
                )}
                <ChromeButton label={t(($) => $.image.download)} busy={downloading} onClick={download}>
                  <Download size={18} />
                </ChromeButton>
                {menuItems.length > 0 && (
                  <DropdownMenu>
                    <DropdownMenuTrigger render={<ChromeButton label={t(($) => $.attachment.more)} />}>
                      <Ellipsis size={18} />
                    </DropdownMenuTrigger>
                    {/* The menu is rendered outside this panel, so it doesn't inherit its theme. */}
                    <DropdownMenuContent className="theme-dark" align="end">
                      {menuItems.map(({ key, icon: Icon, label, onSelect }) => (
                        <DropdownMenuItem key={key} onClick={() => onSelect()}>
                          <Icon />
                          {label}
                        </DropdownMenuItem>
                      ))}
                    </DropdownMenuContent>
                  </DropdownMenu>
                )}
                {onClose && (
                  <ChromeButton label={t(($) => $.attachment.close)} shortcutKey="Escape" onClick={onClose}>
                    <X size={18} />
                  </ChromeButton>
                )}
              </div>
            </header>
          </div>
          <div className="flex min-h-0 flex-1">
            <div className="min-w-0 flex-1">
              <PreviewContent
                source={source}
                wrap={wrap}
                showsSource={view === 'source'}
                parsed={parsed}
                renderPage={(html) => (
                  <HtmlViewportFrame viewport={viewport}>
                    <HtmlFrame html={withWidthBridge(html)} title={filename} location={htmlLocation} />
                  </HtmlViewportFrame>
                )}
                currentImageMetadata={currentImageMetadata}
                onImageError={onImageError}
                imageFailed={imageFailed}
                hasPager={sequence !== undefined}
              />
            </div>
            {info?.open && (
              <aside
                aria-label={t(($) => $.attachment.info)}
                className="w-80 max-w-[45%] flex-none overflow-y-auto border-l border-border bg-surface p-4"
              >
                {info.content}
              </aside>
            )}
          </div>
        </div>
      </PreviewStageContext>
    </TooltipProvider>
  )
}
