import { useNavigation } from '../../navigation/navigation-context.tsx'

/** Pages for everybody, on the web site of the server. */
export function useOutsideLinks() {
  const { getShareableUrl } = useNavigation()
  return {
    docs: getShareableUrl('/docs'),
    changelog: getShareableUrl('/changelog'),
    community: getShareableUrl('/community'),
  }
}
