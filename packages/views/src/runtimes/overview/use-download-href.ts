import { useNavigationActions } from '../../navigation/navigation-context.tsx'

/** URL of the desktop application's download page on the server's web site. */
export const useDownloadHref = (): string => useNavigationActions().getShareableUrl('/download')
