/*
 * Maps the provider name that a runtime reports to a logo component. Names are matched exactly,
 * and several may share a drawing, as "pi" and "omp" do. The components are made in different
 * ways, from inline shapes or image files, but take the same `className`, so callers needn't know
 * which kind they get.
 */
import { Monitor } from 'lucide-react'
import type { ComponentType } from 'react'
import { glyphs } from './provider-marks/glyphs.tsx'
import { KiroLogo } from './provider-marks/kiro-logo.tsx'
import { pictures } from './provider-marks/pictures.tsx'
import { tiles } from './provider-marks/tiles.tsx'

/**
 * With `undefined` in the value type, the compiler insists that a lookup by an unknown name is
 * handled.
 */
type Marks = Record<string, ComponentType<{ className?: string }> | undefined>

// Has no prototype, because runtimes can report any provider name, such as "constructor".
const marks = Object.assign(Object.create(null) as Marks, {
  claude: glyphs.ClaudeLogo,
  codebuddy: tiles.CodeBuddyLogo,
  codex: glyphs.CodexLogo,
  opencode: glyphs.OpenCodeLogo,
  deveco: pictures.DevecoLogo,
  codearts: pictures.CodeArtsLogo,
  openclaw: glyphs.OpenClawLogo,
  hermes: pictures.HermesLogo,
  pi: tiles.PiLogo,
  omp: tiles.PiLogo,
  copilot: glyphs.CopilotLogo,
  cursor: glyphs.CursorLogo,
  kimi: tiles.KimiLogo,
  reasonix: tiles.ReasonixLogo,
  kiro: KiroLogo,
  qoder: tiles.QoderLogo,
  qoderclicn: tiles.QoderLogo,
  qoder_cloud: tiles.QoderLogo,
  antigravity: pictures.AntigravityLogo,
  traecli: pictures.TraeLogo,
  grok: tiles.GrokLogo,
  qwen: pictures.QwenLogo,
  qwenpaw: glyphs.QwenPawLogo,
  mcode: tiles.McodeLogo,
  muse: glyphs.MuseLogo,
  museapp: tiles.MuseAppLogo,
  dsh: tiles.DshLogo,
  dim: tiles.DimLogo,
  zeroclaw: glyphs.ZeroClawLogo,
  zcode: glyphs.ZCodeLogo,
})

/** The logo of a runtime's agent program. Unknown programs get a generic screen icon. */
export function ProviderLogo({ provider, className = 'size-4' }: { provider: string; className?: string }) {
  // Case matters: "Claude" isn't a key, so it gets the screen icon.
  const Mark = marks[provider] ?? Monitor
  return <Mark className={className} />
}
