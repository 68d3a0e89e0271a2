import { useT } from '@quorvel/core/lib/use-t.ts'
import { Paperclip } from 'lucide-react'
import { useRef } from 'react'
import { IconButton } from './icon-button.tsx'

export interface FileUploadButtonProps {
  /** Called once for each selected file. */
  onSelect: (file: File) => void
  disabled?: boolean
  className?: string
  size?: 'default' | 'sm'
  multiple?: boolean
}

/** The attachment button of composers. */
export function FileUploadButton({
  onSelect,
  disabled,
  className,
  size = 'default',
  multiple = false,
}: FileUploadButtonProps) {
  const { t } = useT('ui')
  const chooser = useRef<HTMLInputElement>(null)
  return (
    <>
      <IconButton
        label={t(($) => $.attach_file)}
        size={size === 'sm' ? 'icon-xs' : 'icon-sm'}
        disabled={disabled}
        className={className}
        onClick={() => chooser.current?.click()}
      >
        <Paperclip size={size === 'sm' ? 14 : 16} />
      </IconButton>
      <input
        ref={chooser}
        type="file"
        multiple={multiple}
        hidden
        onChange={({ currentTarget }) => {
          const files = [...(currentTarget.files ?? [])]
          // Reset, because selecting the same file again would otherwise not fire a change event.
          currentTarget.value = ''
          for (const file of files) onSelect(file)
        }}
      />
    </>
  )
}
