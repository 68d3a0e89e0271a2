import type { ComponentType } from 'react'
import { IssueFactsProvider } from '../facts/issue-facts-provider.tsx'
import { IssuePeekHost } from '../../peek/issue-peek-host.tsx'
import type { SurfaceViewProps } from '../views/surface-view-props.ts'
import { IssueCursorProvider } from './issue-cursor-provider.tsx'

/** Wraps a view in the side peek and the keyboard cursor, like a real issue page does. */
export const walkedView = (View: ComponentType<SurfaceViewProps>, selectable: boolean) =>
  function WalkedView(props: SurfaceViewProps) {
    return (
      <div className="flex h-170 flex-col">
        <IssuePeekHost>
          <IssueCursorProvider issues={props.issues} enabled selectable={selectable}>
            <IssueFactsProvider>
              <View {...props} />
            </IssueFactsProvider>
          </IssueCursorProvider>
        </IssuePeekHost>
      </div>
    )
  }
