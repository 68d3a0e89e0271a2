export { SquadsPage as default } from '../list/squads-page.tsx'
