import type { ContextMenuAction, ContextMenuCommand, ContextMenuRequest } from '@quorvel/core/desktop/bridge.ts'
import { recordOf } from '@quorvel/core/lib/is-record.ts'

/** Which actions a right-click offers. The main process, the preload script and the page share these rules. */

const plainActions: readonly ContextMenuAction[] = [
  'addToDictionary',
  'cut',
  'copy',
  'paste',
  'selectAll',
  'openLink',
  'copyLink',
  'copyImage',
]

/**
 * Returns the actions that a request offers, in menu order. Spelling suggestions come before them and are not included.
 */
export function contextMenuActions(request: ContextMenuRequest): ContextMenuAction[] {
  const offered: Record<ContextMenuAction, boolean> = {
    addToDictionary: request.canAddToDictionary,
    cut: request.isEditable && request.canCut,
    copy: request.canCopy,
    paste: request.isEditable && request.canPaste,
    selectAll: request.isEditable && request.canSelectAll,
    openLink: request.hasLink,
    copyLink: request.hasLink,
    copyImage: request.hasImage,
  }
  return plainActions.filter((action) => offered[action])
}

export function parseContextMenuCommand(value: unknown): ContextMenuCommand | undefined {
  const { id, type, index } = recordOf(value)
  if (!isWhole(id)) return undefined
  if (type === 'replaceMisspelling') return isWhole(index) ? { id, type, index } : undefined
  const action = plainActions.find((known) => known === type)
  return action && { id, type: action }
}

export function isOfferedCommand(request: ContextMenuRequest, command: ContextMenuCommand): boolean {
  if (command.id !== request.id) return false
  if (command.type === 'replaceMisspelling') return command.index >= 0 && command.index < request.suggestions.length
  return contextMenuActions(request).includes(command.type)
}

const flags = [
  'isEditable',
  'canCut',
  'canCopy',
  'canPaste',
  'canSelectAll',
  'canAddToDictionary',
  'hasLink',
  'hasImage',
] as const satisfies (keyof ContextMenuRequest)[]

export function isContextMenuRequest(value: unknown): value is ContextMenuRequest {
  const request = recordOf(value)
  const suggestions = request['suggestions']
  return (
    isWhole(request['id']) &&
    typeof request['x'] === 'number' &&
    typeof request['y'] === 'number' &&
    flags.every((flag) => typeof request[flag] === 'boolean') &&
    Array.isArray(suggestions) &&
    suggestions.every((suggestion) => typeof suggestion === 'string')
  )
}

const isWhole = (value: unknown): value is number => Number.isInteger(value)
