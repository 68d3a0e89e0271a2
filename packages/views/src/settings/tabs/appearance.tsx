export { AppearanceTab as default } from '../../appearance/appearance-tab.tsx'
