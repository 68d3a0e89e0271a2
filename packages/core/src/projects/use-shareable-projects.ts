import { useQuery } from '@tanstack/react-query'
import type { Project } from '../types/project.ts'
import { projectListOptions, type ProjectList } from './project-list.ts'

const none: Project[] = []
const shareable = ({ projects }: ProjectList): Project[] => projects.filter(({ archived_at }) => !archived_at)

/** The projects to which a guest can be given access. */
export const useShareableProjects = (ws: string): Project[] =>
  useQuery({ ...projectListOptions(ws), select: shareable }).data ?? none
