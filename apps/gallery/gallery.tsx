import { ThemeProvider } from '@quorvel/ui/components/common/theme-provider.tsx'
import { Toaster } from '@quorvel/ui/components/ui/sonner.tsx'
import { Buttons } from './sections/buttons.tsx'

export function Gallery() {
  return (
    <ThemeProvider>
      <main className="min-h-screen bg-page-canvas px-8 py-7">
        <Buttons />
      </main>
      <Toaster />
    </ThemeProvider>
  )
}
