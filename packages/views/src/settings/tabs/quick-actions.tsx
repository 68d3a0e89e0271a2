export { QuickActionsTab as default } from '../../issues/quick-actions/quick-actions-tab.tsx'
