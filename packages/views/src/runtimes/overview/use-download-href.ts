import { useNavigationActions } from '../../navigation/navigation-context.tsx'

/** The page that offers the desktop application, on the server's web site. */
export const useDownloadHref = (): string => useNavigationActions().getShareableUrl('/download')
