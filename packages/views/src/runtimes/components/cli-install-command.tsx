/*
 * Shows a tab for each platform and hands the matching shell command to the caller, which decides
 * how it is drawn. One platform list drives both the tabs and the panels, so the two can't get out
 * of step.
 */
import { Tabs, TabsContent, TabsList, TabsTrigger } from '@quorvel/ui/components/tabs.tsx'
import type { ReactNode } from 'react'

/**
 * This is also the order of the tabs, and the first entry is selected at the start.
 */
const PLATFORMS = ['macosLinux', 'windows'] as const
type Platform = (typeof PLATFORMS)[number]

/** The host is set when a release is built. */
const downloads = `https://${import.meta.env['VITE_HOSTED_SERVER'] || 'quorvel.example'}/quorvel`

/**
 * The `Record` type makes a platform added to `PLATFORMS` a type error until it has a command
 * here.
 */
export const CLI_INSTALL_COMMANDS: Record<Platform, string> = {
  macosLinux: `curl -fsSL ${downloads}/install.sh | sh`,
  windows: `irm ${downloads}/install.ps1 | iex`,
}

interface CliInstallCommandProps {
  labels: Record<Platform | 'group', string>
  /** Renders the install command of the selected platform. */
  children: (command: string) => ReactNode
}

export const CliInstallCommand = ({ labels, children }: CliInstallCommandProps) => (
  <Tabs defaultValue={PLATFORMS[0]}>
    <TabsList aria-label={labels.group} activateOnFocus>
      {PLATFORMS.map((platform) => (
        <TabsTrigger key={platform} value={platform}>
          {labels[platform]}
        </TabsTrigger>
      ))}
    </TabsList>
    {PLATFORMS.map((platform) => (
      <TabsContent key={platform} value={platform}>
        {children(CLI_INSTALL_COMMANDS[platform])}
      </TabsContent>
    ))}
  </Tabs>
)
