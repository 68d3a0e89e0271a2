import type { Folder, Project } from '@quorvel/core/types/project.ts'
import { createElement, type ComponentProps, type ComponentType } from 'react'

/** The folders of a workspace, as screens read them. */
export interface ProjectFolders {
  /** In the order of the sidebar. */
  folders: Folder[]
  /** The folder of each filed project, by project id. */
  folderOf: ReadonlyMap<string, string>
  /** False until the folders have loaded, and where there are none at all. */
  canFile: boolean
  /** Null takes the project out of its folder. Reports its own failure. */
  moveProject: (projectId: string, folderId: string | null) => void
  labels: { group: string; noFolder: string; empty: string; newProjectIn: (name: string) => string }
}

/** What the folder feature adds to the screens of projects, which work without it too. */
export interface ProjectFoldersExtension {
  useProjectFoldersState: (ws: string) => ProjectFolders
  /** The menu of a folder's row, opened by a right-click on the row. */
  FolderMenu: ComponentType<{ folder: Folder }>
  /** Entries of every project's menu. */
  ProjectMenuItems: ComponentType<{ project: Pick<Project, 'id'> }>
  /** The folder of a project that is being created. */
  CreateProjectField: ComponentType<{ value: string | null; onChange: (folderId: string | null) => void }>
  /** The folder dialogs. Mounted once per window. */
  Host: ComponentType
  /** Entries of the menu that adds projects. */
  AddMenuItems: ComponentType
}

let extension: ProjectFoldersExtension | undefined

/** Call it before the first render: `useProjectFolders` must not change its hooks. */
export function registerProjectFoldersExtension(given: ProjectFoldersExtension): void {
  extension = given
}

export const getProjectFoldersExtension = (): ProjectFoldersExtension | undefined => extension

type Slots = Omit<ProjectFoldersExtension, 'useProjectFoldersState'>

/** Renders what the extension has in a place of its own, or nothing. */
const slot =
  <Name extends keyof Slots>(name: Name) =>
  (props: ComponentProps<Slots[Name]>) =>
    extension ? createElement<object>(extension[name] as ComponentType, props) : null

export const ProjectFolderMenu = slot('FolderMenu')
export const ProjectFolderItems = slot('ProjectMenuItems')
export const ProjectFolderField = slot('CreateProjectField')
export const ProjectFolderAddItems = slot('AddMenuItems')
export const ProjectFoldersHost = slot('Host')

const noFolders: ProjectFolders = {
  folders: [],
  folderOf: new Map(),
  canFile: false,
  moveProject: () => {},
  labels: { group: '', noFolder: '', empty: '', newProjectIn: () => '' },
}

export const useProjectFolders = (ws: string): ProjectFolders =>
  extension ? extension.useProjectFoldersState(ws) : noFolders
