import { useNavigationActions } from '../../navigation/navigation-context.tsx'

/** Pages for everybody, on the web site of the server. */
export function useOutsideLinks() {
  const { getShareableUrl } = useNavigationActions()
  return {
    docs: getShareableUrl('/docs'),
    changelog: getShareableUrl('/changelog'),
    community: getShareableUrl('/community'),
  }
}
