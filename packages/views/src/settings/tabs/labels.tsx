export { LabelsTab as default } from '../../labels/labels-tab.tsx'
