export { CreateIssueDialog as default } from '../create/create-issue-dialog.tsx'
