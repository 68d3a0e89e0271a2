import { withinLimit } from '@quorvel/core/api/within-limit.ts'
import mermaid from 'mermaid'

/** Mermaid waits for the images in a diagram, and all later diagrams wait for that one. */
class DiagramImage extends Image {
  override decode(): Promise<void> {
    return withinLimit(super.decode())
  }
}

// `mermaid` is for `render-diagram.ts`, which loads this file into a frame.
Object.assign(globalThis, { mermaid, Image: DiagramImage })
