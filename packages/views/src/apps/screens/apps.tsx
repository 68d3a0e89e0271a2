export { AppsPage as default } from '../directory/apps-page.tsx'
