import mermaid from 'mermaid'

// For `render-diagram.ts`, which loads this file into a frame.
Object.assign(globalThis, { mermaid })
