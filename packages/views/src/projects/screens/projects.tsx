export { ProjectList as default } from '../list/project-list.tsx'
