import { useT } from '@quorvel/core/lib/use-t.ts'
import { defaultStorage } from '@quorvel/core/platform/storage.ts'
import { ResizableHandle, ResizablePanel, ResizablePanelGroup } from '@quorvel/ui/components/resizable.tsx'
import { Tabs, TabsContent, TabsList, TabsTrigger } from '@quorvel/ui/components/tabs.tsx'
import { useIsMobile } from '@quorvel/ui/hooks/use-is-mobile.ts'
import type { ReactNode } from 'react'
import { useDefaultLayout } from 'react-resizable-panels'

interface BuilderWorkspaceLayoutProps {
  conversation: ReactNode
  configuration: ReactNode
  footer: ReactNode
}

const PANELS = ['conversation', 'config']

/** Shows the chat next to the form. In a narrow window, only one of them is visible at a time. */
export function BuilderWorkspaceLayout({ conversation, configuration, footer }: BuilderWorkspaceLayoutProps) {
  const { t } = useT('agents')
  const isMobile = useIsMobile()
  const layout = useDefaultLayout({ id: 'quorvel_agent_builder_layout', panelIds: PANELS, storage: defaultStorage })
  if (isMobile)
    return (
      <>
        <Tabs defaultValue="conversation" className="min-h-0 flex-1 gap-0">
          <TabsList className="mx-4 my-2 flex-none">
            <TabsTrigger value="conversation">{t(($) => $.creation_studio.builder.conversation_tab)}</TabsTrigger>
            <TabsTrigger value="configuration">{t(($) => $.creation_studio.live_draft)}</TabsTrigger>
          </TabsList>
          <TabsContent value="conversation" keepMounted className="flex min-h-0 flex-1 flex-col data-hidden:hidden">
            {conversation}
          </TabsContent>
          <TabsContent value="configuration" keepMounted className="min-h-0 flex-1 overflow-y-auto data-hidden:hidden">
            {configuration}
          </TabsContent>
        </Tabs>
        {footer}
      </>
    )
  return (
    <ResizablePanelGroup
      defaultLayout={layout.defaultLayout}
      onLayoutChanged={layout.onLayoutChanged}
      className="min-h-0 flex-1"
    >
      <ResizablePanel id="conversation" minSize="30%" className="flex min-w-0 flex-col">
        {conversation}
      </ResizablePanel>
      <ResizableHandle />
      <ResizablePanel
        id="config"
        defaultSize={420}
        minSize={340}
        groupResizeBehavior="preserve-pixel-size"
        className="flex min-w-0 flex-col border-l border-border"
      >
        <div className="min-h-0 flex-1 overflow-y-auto">{configuration}</div>
        {footer}
      </ResizablePanel>
    </ResizablePanelGroup>
  )
}
