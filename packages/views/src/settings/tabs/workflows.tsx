export { WorkflowsTab as default } from '../../workflows/settings/workflows-tab.tsx'
