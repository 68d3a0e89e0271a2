import type { Folder, Project } from '@quorvel/core/types/project.ts'
import { createElement, type ComponentProps, type ComponentType } from 'react'

/** The project folders of a workspace. */
export interface ProjectFolders {
  /** The folders in the order of the sidebar. */
  folders: Folder[]
  /** The id of the folder that contains a project, by project id. */
  folderOf: ReadonlyMap<string, string>
  /**
   * Whether projects can be moved to folders. False until the folders have loaded, and if the feature isn't available.
   */
  canFile: boolean
  /** Moves a project to a folder, or out of its folder if `folderId` is null. Reports errors to the user. */
  moveProject: (projectId: string, folderId: string | null) => void
  labels: { group: string; noFolder: string; empty: string; newProjectIn: (name: string) => string }
}

/** The components that the folder feature adds to the project screens. These also work without it. */
export interface ProjectFoldersExtension {
  useProjectFoldersState: (ws: string) => ProjectFolders
  /** The menu of a folder's row, which opens by a right-click. */
  FolderMenu: ComponentType<{ folder: Folder }>
  /** Additional items for the menu of every project. */
  ProjectMenuItems: ComponentType<{ project: Pick<Project, 'id'> }>
  /** Field to select a folder for a new project. */
  CreateProjectField: ComponentType<{ value: string | null; onChange: (folderId: string | null) => void }>
  /** The folder dialogs. Mounted once per window. */
  Host: ComponentType
  /** Additional items for the menu that creates projects. */
  AddMenuItems: ComponentType
}

let extension: ProjectFoldersExtension | undefined

/**
 * Registers the folder feature. Call it before the first render, because `useProjectFolders` would otherwise call
 * different hooks than before.
 */
export function registerProjectFoldersExtension(given: ProjectFoldersExtension): void {
  extension = given
}

export const getProjectFoldersExtension = (): ProjectFoldersExtension | undefined => extension

type Slots = Omit<ProjectFoldersExtension, 'useProjectFoldersState'>

/** Returns a component that renders one part of the extension, or nothing if no extension is registered. */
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
