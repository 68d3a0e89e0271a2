import { DocsGate } from '../home/docs-gate.tsx'
import { DocsHomePageContent } from '../home/docs-home-page-content.tsx'

export default function DocsHomePage() {
  return (
    <DocsGate>
      <DocsHomePageContent />
    </DocsGate>
  )
}
