import { Bot } from 'lucide-react'
import { CreateIssueDialog } from '../create/create-issue-dialog.tsx'
import type { CreateMode } from '../create/create-mode-store.ts'
import type { ModalProps } from '../../modals/modal-props.ts'
import { PlaceholderModal } from '../../modals/placeholder-modal.tsx'

// placeholder: a new issue that an agent writes, and the way there from the one written by hand
export default function CreateIssueModal({ initialMode, ...props }: ModalProps & { initialMode?: CreateMode }) {
  return initialMode === 'agent' ? <PlaceholderModal icon={Bot} {...props} /> : <CreateIssueDialog {...props} />
}
