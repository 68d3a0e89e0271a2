/*
 * Shows a skill's files as a tree and leaves selecting, editing, renaming and deleting to the
 * caller's callbacks. `FileTree` derives the nodes from the paths and hands its props down through
 * the levels, with folder rows rendering further node items recursively. Whether a folder is open
 * or a file is being renamed is state of that row, while the paths and the selection come from the
 * props. Without `actions`, folders can be opened and files selected, but there is no menu.
 */
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { isImeComposing } from '@quorvel/core/shortcuts/shortcut-target.ts'
import { DropdownMenuItem, DropdownMenuSeparator } from '@quorvel/ui/components/dropdown-menu.tsx'
import { FieldError } from '@quorvel/ui/components/field.tsx'
import { Input } from '@quorvel/ui/components/input.tsx'
import { focusOnMount } from '@quorvel/ui/lib/focus-on-mount.ts'
import { ChevronRight, Folder, FolderOpen, Pencil, TextCursorInput, Trash2 } from 'lucide-react'
import { createElement, useMemo, useRef, useState } from 'react'
import { fileIcon } from '../../editor/attachments/file-icon.tsx'
import { CollectionRowMenu } from '../../layout/collection-list/collection-row-menu.tsx'
import { CollectionRowContext } from '../../layout/collection-list/row-context.ts'
import { shouldOpenRowMenu, useRowMenu } from '../../popups/point-menu.ts'
import { buildTree, type FileTreeNode } from './file-paths.ts'

/** The file actions for users who can edit the skill. */
export interface FileTreeActions {
  onEdit: (path: string) => void
  onRename: (from: string, to: string) => void
  onDelete: (path: string) => void
  /** Returns an error message, or an empty text if the path is valid and not in use. */
  validatePath: (path: string, otherPaths: readonly string[]) => string
  /** The path of SKILL.md, which can be edited but not renamed or deleted. */
  reservedPath: string
}

interface FileTreeProps {
  filePaths: readonly string[]
  selectedPath: string
  onSelect: (path: string) => void
  /** Returns the DOM id of a file's tab, which the tab list refers to with `aria-owns`. */
  tabIdOf: (path: string) => string
  actions?: FileTreeActions | undefined
}

/**
 * Each level receives the full tree props besides its own node, because a file at any depth needs
 * the callbacks and the complete path list.
 */
type NodeProps = FileTreeProps & { node: FileTreeNode; depth: number }

/**
 * React takes the number as pixels: depth 0 gives 10, depth 2 gives 2 * 12 + 10 = 34. The rename
 * field uses it too, so it lines up with the row it replaces.
 */
const indent = (depth: number) => ({ paddingInlineStart: depth * 12 + 10 })
/**
 * The right padding keeps a long name from running under the menu button, which is positioned on
 * top of the row.
 */
const rowClass = 'flex h-8 w-full min-w-0 items-center gap-1.5 rounded-sm pr-8 text-left text-label font-normal'

export function FileTree(props: FileTreeProps) {
  const { t } = useT('skills')
  // Rebuilt only when `filePaths` is a different array. Changing the same array in place would
  // leave the old tree on screen.
  const tree = useMemo(() => buildTree(props.filePaths), [props.filePaths])
  if (tree.length === 0)
    return (
      <p className="flex h-8 items-center gap-1.5 px-2.5 text-label font-normal text-muted-foreground">
        <FolderOpen size={16} aria-hidden />
        {t(($) => $.file_tree.no_files)}
      </p>
    )
  // The path as key ties a row's open or renaming state to its file or folder when the order
  // changes. A renamed file has a new key and starts as a fresh row.
  return tree.map((node) => <TreeNodeItem key={node.path} node={node} depth={0} {...props} />)
}

const TreeNodeItem = (props: NodeProps) => (props.node.isDirectory ? <FolderRow {...props} /> : <FileRow {...props} />)

/**
 * Takes its own `node` and `depth` out of the props, so that `tree` holds just what the children
 * share. The button has no `tab` role, which is reserved for files.
 */
function FolderRow({ node, depth, ...tree }: NodeProps) {
  // Folders start open. Closing one removes its children from the page, so the folders inside it
  // are open again when it is reopened.
  const [isOpen, setOpen] = useState(true)
  const Icon = isOpen ? FolderOpen : Folder
  return (
    <>
      <button
        type="button"
        aria-expanded={isOpen}
        style={indent(depth)}
        className={cn(rowClass, 'text-muted-foreground hover:bg-surface-hover')}
        onClick={() => setOpen(!isOpen)}
      >
        <ChevronRight
          size={14}
          aria-hidden
          className={cn('flex-none transition-[rotate] motion-reduce:transition-none', isOpen && 'rotate-90')}
        />
        <Icon size={16} aria-hidden className="flex-none" />
        <span className="truncate">{node.name}</span>
      </button>
      {isOpen &&
        node.children.map((child) => <TreeNodeItem key={child.path} node={child} depth={depth + 1} {...tree} />)}
    </>
  )
}

function FileRow(props: NodeProps) {
  const { node, depth, selectedPath, onSelect, tabIdOf, actions } = props
  const { t } = useT('skills')
  // One menu state serves both ways in: the context below shares it with the row's menu button,
  // and a right-click opens the menu at the pointer.
  const { menu, setMenu, openAtPointer } = useRowMenu()
  const [isRenaming, setRenaming] = useState(false)
  // Must come after all hooks, as React needs the same hooks in every render. If `actions` goes
  // away during a rename, the normal row is shown again.
  if (isRenaming && actions) return <RenameRow {...props} actions={actions} onDone={() => setRenaming(false)} />
  const { path, name } = node
  const isSelected = path === selectedPath
  return (
    <div
      role="presentation"
      data-menu-row=""
      data-menu-open={menu.open || undefined}
      className="relative"
      onContextMenu={(event) => {
        // Without `actions` there is no row menu, so the event is left to the browser.
        if (actions && shouldOpenRowMenu(event)) openAtPointer(event)
      }}
    >
      <button
        type="button"
        role="tab"
        id={tabIdOf(path)}
        aria-selected={isSelected}
        style={indent(depth)}
        className={cn(rowClass, isSelected ? 'bg-sidebar-accent font-medium' : 'hover:bg-surface-hover')}
        onClick={() => onSelect(path)}
      >
        {createElement(fileIcon('', name), {
          size: 16,
          'aria-hidden': true,
          className: 'flex-none text-muted-foreground',
        })}
        <span className="truncate">{name}</span>
      </button>
      {actions && (
        <span className="absolute top-1 right-1 flex">
          <CollectionRowContext value={{ menu, setMenu }}>
            <CollectionRowMenu label={t(($) => $.file_tree.actions.label, { path })} contentClassName="w-auto">
              <DropdownMenuItem onClick={() => actions.onEdit(path)}>
                <Pencil />
                {t(($) => $.file_tree.actions.edit)}
              </DropdownMenuItem>
              {path !== actions.reservedPath && (
                <>
                  <DropdownMenuItem onClick={() => setRenaming(true)}>
                    <TextCursorInput />
                    {t(($) => $.file_tree.actions.rename)}
                  </DropdownMenuItem>
                  <DropdownMenuSeparator />
                  <DropdownMenuItem variant="destructive" onClick={() => actions.onDelete(path)}>
                    <Trash2 />
                    {t(($) => $.file_tree.actions.delete)}
                  </DropdownMenuItem>
                </>
              )}
            </CollectionRowMenu>
          </CollectionRowContext>
        </span>
      )}
    </div>
  )
}

interface RenameRowProps extends Pick<NodeProps, 'node' | 'depth' | 'filePaths'> {
  /**
   * Required here, though optional in the tree props, so `FileRow` has to check it before
   * rendering the field.
   */
  actions: FileTreeActions
  onDone: () => void
}

/** Field for renaming a file. Contains the whole path, so that the file can also be moved to another folder. */
function RenameRow({ node, depth, filePaths, actions, onDone }: RenameRowProps) {
  const { t } = useT('skills')
  const [path, setPath] = useState(node.path)
  const [problem, setProblem] = useState('')
  // Set when the row closes. Closing it blurs the field, which would otherwise rename the file a second time.
  const isDone = useRef(false)
  // Escape comes here directly and drops what was typed; `commit` comes here once the path has
  // passed. The flag is set before `onDone`, because the blur can follow from it.
  const close = () => {
    isDone.current = true
    onDone()
  }
  // Runs on Enter and on blur. A refused path keeps the field open with its message. If `a/b.md`
  // is changed to `c/b.md`, the file moves through `onRename('a/b.md', 'c/b.md')`.
  const commit = () => {
    if (isDone.current) return
    const next = path.trim()
    // The file's own path is left out, since it is free after the rename. Otherwise renaming `a`
    // to `a/b` would count as placing a file under the existing file `a`.
    const others = filePaths.filter((other) => other !== node.path)
    // An unchanged path skips the check and just closes the field, without calling `onRename`.
    const message = next === node.path ? '' : actions.validatePath(next, others)
    setProblem(message)
    if (message) return
    close()
    if (next !== node.path) actions.onRename(node.path, next)
  }
  return (
    <div style={indent(depth)} className="flex flex-col gap-1 py-0.5 pr-1">
      <Input
        ref={focusOnMount}
        value={path}
        aria-label={t(($) => $.file_tree.actions.rename)}
        aria-invalid={problem !== ''}
        className="h-7 font-mono text-caption"
        onChange={(event) => {
          setPath(event.target.value)
          setProblem('')
        }}
        onBlur={commit}
        onKeyDown={(event) => {
          // The Enter that accepts an input method's suggestion must not rename the file, nor its
          // Escape close the field.
          if (isImeComposing(event.nativeEvent)) return
          if (event.key === 'Enter') commit()
          if (event.key === 'Escape') close()
        }}
      />
      <FieldError>{problem}</FieldError>
    </div>
  )
}
