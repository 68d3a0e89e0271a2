export { CodeTab as default } from '../../source-control/code-tab.tsx'
