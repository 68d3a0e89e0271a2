import { useEffect, useState, type DragEvent } from 'react'

interface FileDropZoneOptions {
  onDrop: (files: File[]) => void
  enabled?: boolean
}

const carriesFiles = ({ dataTransfer }: DragEvent) => dataTransfer.types.includes('Files')

/** Accepts dropped files anywhere on a composer. Spread `dropZoneProps` on its root element. */
export function useFileDropZone({ onDrop, enabled = true }: FileDropZoneOptions) {
  const [isOver, setIsOver] = useState(false)

  // No further event arrives here if a drag ends outside, or on an element that stops the drop event.
  useEffect(() => {
    if (!enabled) return undefined
    const end = () => setIsOver(false)
    document.addEventListener('drop', end, true)
    document.addEventListener('dragend', end, true)
    return () => {
      document.removeEventListener('drop', end, true)
      document.removeEventListener('dragend', end, true)
    }
  }, [enabled])

  const dropZoneProps = {
    onDragEnter: (event: DragEvent) => {
      event.preventDefault()
      if (enabled && carriesFiles(event)) setIsOver(true)
    },
    onDragOver: (event: DragEvent) => {
      event.preventDefault()
      // The pointer must not promise that the files are accepted.
      if (!enabled && carriesFiles(event)) event.dataTransfer.dropEffect = 'none'
    },
    onDragLeave: ({ currentTarget, relatedTarget }: DragEvent) => {
      if (!(relatedTarget instanceof Node && currentTarget.contains(relatedTarget))) setIsOver(false)
    },
    onDrop: (event: DragEvent) => {
      // The editor handles files that are dropped on the text itself.
      const isTaken = event.nativeEvent.defaultPrevented
      event.preventDefault()
      setIsOver(false)
      const files = [...event.dataTransfer.files]
      if (enabled && !isTaken && files.length > 0) onDrop(files)
    },
  }
  return { isDragOver: enabled && isOver, dropZoneProps }
}
