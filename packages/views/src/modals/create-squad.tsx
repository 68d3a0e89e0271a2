import { Users } from 'lucide-react'
import type { ModalProps } from './modal-props.ts'
import { PlaceholderModal } from './placeholder-modal.tsx'

// placeholder: a new squad
export default function CreateSquadModal(props: ModalProps) {
  return <PlaceholderModal icon={Users} {...props} />
}
