import { SKILL_MD } from '@quorvel/core/skills/archive/archive-members.ts'

export const isMarkdownPath = (path: string): boolean => /\.(?:md|markdown)$/i.test(path)

export interface FileTreeNode {
  /** The name of the file or folder, without its parent folders. */
  name: string
  path: string
  /** Folders are not stored. They are derived from the paths of the files. */
  isDirectory: boolean
  children: FileTreeNode[]
}

const compareNodes = (one: FileTreeNode, other: FileTreeNode): number =>
  Number(other.path === SKILL_MD) - Number(one.path === SKILL_MD) ||
  Number(other.isDirectory) - Number(one.isDirectory) ||
  one.name.localeCompare(other.name)

/** Converts file paths to a tree, with folders before files. */
export function buildTree(filePaths: readonly string[]): FileTreeNode[] {
  const root: FileTreeNode = { name: '', path: '', isDirectory: true, children: [] }
  const folders = new Map([['', root]])
  for (const filePath of filePaths) {
    const parts = filePath.split('/')
    let parent = root
    for (const [index, name] of parts.entries()) {
      const path = parts.slice(0, index + 1).join('/')
      const isDirectory = index < parts.length - 1
      let node = folders.get(path)
      if (!node) {
        node = { name, path, isDirectory, children: [] }
        parent.children.push(node)
        folders.set(path, node)
      }
      parent = node
    }
  }
  for (const { children } of folders.values()) children.sort(compareNodes)
  return root.children
}

export type FilePathProblem =
  | 'empty'
  | 'absolute'
  | 'double_dot'
  | 'reserved'
  | 'exists'
  | 'is_directory'
  | 'under_file'

/** Returns why a path can't be used for a new file, or undefined if it can. */
export function filePathProblem(path: string, existingPaths: readonly string[]): FilePathProblem | undefined {
  const wanted = path.trim()
  if (wanted === '') return 'empty'
  if (wanted.startsWith('/')) return 'absolute'
  if (wanted.split('/').includes('..')) return 'double_dot'
  if (wanted === SKILL_MD) return 'reserved'
  if (existingPaths.includes(wanted)) return 'exists'
  if (existingPaths.some((existing) => existing.startsWith(`${wanted}/`))) return 'is_directory'
  if (existingPaths.some((existing) => wanted.startsWith(`${existing}/`))) return 'under_file'
  return undefined
}
