/** The fields on which membership in a list can depend, and whether a change really alters them. */
export interface ChangedDims {
  assignee: boolean
  project: boolean
  status: boolean
}
