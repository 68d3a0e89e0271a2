/*
 * Assembles a complete object page for a sample autopilot inside the gallery workspace:
 * breadcrumb, header action, side panel and a content column with notices and sections. Navigation
 * and panel headings go through the layout translations, while the sample content uses the gallery
 * words and a few literals. The component passes everything down as props and keeps no state, so
 * folding and panel layout are left to the page components.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Badge } from '@quorvel/ui/components/badge.tsx'
import { Button } from '@quorvel/ui/components/button.tsx'
import { Notice } from '@quorvel/ui/components/notice.tsx'
import { ObjectIconMark, ObjectIdentity } from '@quorvel/views/layout/object-page/object-identity.tsx'
import { CapabilityBanner } from '@quorvel/views/layout/object-page/capability-banner.tsx'
import { ObjectPage, ObjectPageColumn } from '@quorvel/views/layout/object-page/object-page.tsx'
import { ObjectPanelSection, ObjectProperty } from '@quorvel/views/layout/object-page/object-panel.tsx'
import {
  ObjectSection,
  ObjectSectionAction,
  ObjectSectionCard,
  ObjectSectionEmpty,
} from '@quorvel/views/layout/object-page/object-section.tsx'
import { Archive, ClockArrowUp, Ellipsis, Pencil, Plus, TriangleAlert, Webhook } from 'lucide-react'
import { GalleryWorkspace } from '../gallery-workspace.tsx'
import { useWords } from '../settings.ts'

/**
 * The sections are chosen to differ: one is filled and has no fold control, one is collapsible and
 * holds an empty state, and one starts folded. Counts are passed as literals, not taken from the
 * children. The first section says 2 because its array holds Atlas and Fern, so adding a third
 * name means raising that number as well.
 */
export function ObjectPages() {
  const words = useWords()
  // Labels are picked with selector functions, as in $.nav.autopilots, so they must exist in the
  // layout namespace named here. This keeps them apart from the sample words read above.
  const { t } = useT('layout')
  // The outer box has a fixed height and hides its overflow, which confines the page to a frame
  // within the gallery instead of letting it grow with its content. The same weekly word is used
  // for the breadcrumb leaf and the identity title, so the two stay equal in whatever wording the
  // hook returns. Names in the sample rows double as React keys and must be unique.
  return (
    <GalleryWorkspace>
      <div className="h-160 overflow-hidden rounded-page border border-surface-border">
        <ObjectPage
          type="autopilot"
          layoutId="gallery_object_layout"
          segments={[{ href: '/larkfield/autopilots', label: t(($) => $.nav.autopilots) }]}
          leaf={words.weekly}
          actions={
            <Button variant="ghost" size="icon-sm" aria-label={words.more}>
              <Ellipsis />
            </Button>
          }
          panel={
            <>
              <ObjectPanelSection title={t(($) => $.object_page.properties)}>
                <ObjectProperty label={words.status}>{words.working}</ObjectProperty>
                <ObjectProperty label={words.dueDate}>14 Nov</ObjectProperty>
                <ObjectProperty label={words.noAutopilots}>Atlas</ObjectProperty>
              </ObjectPanelSection>
              <ObjectPanelSection title={words.table} defaultOpen={false}>
                {words.none}
              </ObjectPanelSection>
            </>
          }
        >
          <ObjectPageColumn>
            <ObjectIdentity
              media={<ObjectIconMark icon={ClockArrowUp} />}
              title={words.weekly}
              description={words.autopilotText}
              trailing={<Badge variant="secondary">{words.queued}</Badge>}
            />
            <div className="flex flex-col gap-3">
              <Notice
                icon={<Archive />}
                action={
                  <Button variant="outline" size="sm">
                    {words.undo}
                  </Button>
                }
              >
                {words.archived}
              </Notice>
              <Notice tone="warning" icon={<TriangleAlert />}>
                {words.notSaved}
              </Notice>
              <CapabilityBanner reason="not_resource_owner" resource="agent" ownerName="Mira Halvorsen" />
            </div>
            <ObjectSection
              title={words.assign}
              count={2}
              action={
                <>
                  <ObjectSectionAction icon={Pencil}>{words.choose}</ObjectSectionAction>
                  <ObjectSectionAction icon={Plus}>{words.invite}</ObjectSectionAction>
                </>
              }
            >
              <ObjectSectionCard>
                {['Atlas', 'Fern'].map((name) => (
                  <div key={name} className="flex h-11 items-center px-3.5 hover:bg-surface-hover">
                    {name}
                    <span className="ml-auto text-caption text-muted-foreground">{words.working}</span>
                  </div>
                ))}
              </ObjectSectionCard>
            </ObjectSection>
            <ObjectSection title={words.preview} count={0} collapsible>
              <ObjectSectionEmpty
                icon={Webhook}
                title={words.noAutopilots}
                description={words.autopilotText}
                action={
                  <Button variant="outline" size="sm">
                    {words.start}
                  </Button>
                }
              />
            </ObjectSection>
            <ObjectSection title={words.table} collapsible defaultOpen={false}>
              {words.none}
            </ObjectSection>
          </ObjectPageColumn>
        </ObjectPage>
      </div>
    </GalleryWorkspace>
  )
}
