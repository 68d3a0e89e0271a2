/** Whether the path belongs to the page or to one below it. */
export const isPathWithin = (pathname: string, page: string): boolean =>
  pathname === page || pathname.startsWith(`${page}/`)
