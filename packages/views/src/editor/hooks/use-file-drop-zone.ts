import { useEffect, useState, type DragEvent } from 'react'

interface FileDropZoneOptions {
  onDrop: (files: File[]) => void
  enabled?: boolean
}

const carriesFiles = ({ dataTransfer }: DragEvent) => dataTransfer.types.includes('Files')

/** Lets files be dropped anywhere on a composer. `dropZoneProps` belong to its outer element. */
export function useFileDropZone({ onDrop, enabled = true }: FileDropZoneOptions) {
  const [isOver, setIsOver] = useState(false)

  // A drag can end without another event here: outside, or on an element that keeps the drop to itself.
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
    onDragOver: (event: DragEvent) => event.preventDefault(),
    onDragLeave: ({ currentTarget, relatedTarget }: DragEvent) => {
      if (!(relatedTarget instanceof Node && currentTarget.contains(relatedTarget))) setIsOver(false)
    },
    onDrop: (event: DragEvent) => {
      // The editor takes what is dropped on its text.
      const isTaken = event.nativeEvent.defaultPrevented
      event.preventDefault()
      setIsOver(false)
      const files = [...event.dataTransfer.files]
      if (enabled && !isTaken && files.length > 0) onDrop(files)
    },
  }
  return { isDragOver: enabled && isOver, dropZoneProps }
}
