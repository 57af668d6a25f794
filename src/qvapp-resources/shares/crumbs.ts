export interface ShareCrumb {
  name: string
  /** Empty for the top of the share. */
  dirId: string
  /** The depth; 0 is the top. */
  float: number
}

export const topCrumb: ShareCrumb = { name: '全部资源', dirId: '', float: 0 }

/** From five steps on, those between the first and the last two hide behind "...". */
export function layoutCrumbs(allNames: ShareCrumb[]): {
  fileNames: (ShareCrumb | '...')[]
  otherFiles: ShareCrumb[]
} {
  if (allNames.length < 5) return { fileNames: allNames, otherFiles: [] }
  return { fileNames: [allNames[0], '...', ...allNames.slice(-2)], otherFiles: allNames.slice(1, -2) }
}
