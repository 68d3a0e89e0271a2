export { ProjectsPage as default } from '../list/projects-page.tsx'
