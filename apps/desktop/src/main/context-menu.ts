import { BrowserWindow, clipboard, type ContextMenuParams, type WebContents } from 'electron'
import type { ContextMenuCommand, ContextMenuRequest } from '@quorvel/core/desktop/bridge.ts'
import { isOfferedCommand, parseContextMenuCommand } from '../shared/context-menu.ts'
import { isSafeExternalHttpUrl, openExternalSafely } from './external-url.ts'
import { hear, sendToLiveRenderer } from './page-door.ts'

/**
 * A right-click that the page didn't handle itself. The page draws the menu and sends back only which item was
 * picked. The main process applies it to its own copy of the click, so a page can't supply a URL or text of its own.
 */
export type Click = Pick<
  ContextMenuParams,
  | 'x'
  | 'y'
  | 'isEditable'
  | 'editFlags'
  | 'selectionText'
  | 'misspelledWord'
  | 'dictionarySuggestions'
  | 'linkURL'
  | 'mediaType'
  | 'hasImageContents'
>

export function buildContextMenuRequest(id: number, click: Click): ContextMenuRequest {
  const { isEditable, editFlags } = click
  const isMisspelled = isEditable && click.misspelledWord !== ''
  return {
    id,
    x: click.x,
    y: click.y,
    isEditable,
    canCut: isEditable && editFlags.canCut,
    canCopy: click.selectionText.trim() !== '' && editFlags.canCopy,
    canPaste: isEditable && editFlags.canPaste,
    canSelectAll: isEditable && editFlags.canSelectAll,
    suggestions: isMisspelled ? click.dictionarySuggestions : [],
    canAddToDictionary: isMisspelled,
    hasLink: isSafeExternalHttpUrl(click.linkURL),
    hasImage: click.mediaType === 'image' && click.hasImageContents,
  }
}

interface PageMenu {
  clicks: number
  pending?: { request: ContextMenuRequest; click: Click } | undefined
}

const menus = new WeakMap<WebContents, PageMenu>()
let isListening = false

export function installContextMenu(page: WebContents): void {
  const menu: PageMenu = { clicks: 0 }
  menus.set(page, menu)
  page.on('context-menu', (_event, click) => {
    const window = BrowserWindow.fromWebContents(page)
    if (!window) return
    const request = buildContextMenuRequest(++menu.clicks, click)
    menu.pending = { request, click }
    sendToLiveRenderer(window, 'context-menu:request', request)
  })

  if (isListening) return
  isListening = true
  hear('context-menu:command', (value, sender) => {
    const pending = menus.get(sender.page)?.pending
    const command = parseContextMenuCommand(value)
    if (!pending || !command || !isOfferedCommand(pending.request, command)) return
    menus.get(sender.page)!.pending = undefined
    runCommand(sender.page, pending.click, command)
  })
}

export function runCommand(page: WebContents, click: Click, command: ContextMenuCommand): void {
  switch (command.type) {
    case 'cut':
    case 'copy':
    case 'paste':
    case 'selectAll':
      page[command.type]()
      return
    case 'replaceMisspelling': {
      const suggestion = click.dictionarySuggestions[command.index]
      if (suggestion !== undefined) page.replaceMisspelling(suggestion)
      return
    }
    case 'addToDictionary':
      page.session.addWordToSpellCheckerDictionary(click.misspelledWord)
      return
    case 'openLink':
      void openExternalSafely(click.linkURL)?.catch((error: unknown) =>
        console.warn('[context-menu] open link failed', error),
      )
      return
    case 'copyLink':
      void copyLink(click.linkURL)
      return
    case 'copyImage':
      page.copyImageAt(click.x, click.y)
  }
}

async function copyLink(address: string) {
  try {
    await clipboard.writeText(address)
  } catch (error) {
    console.warn('[context-menu] copy link address failed', error)
  }
}
