import { markRaw } from 'vue'
import { getEstateTree, type OrgNode } from '@/api/vureDir'
import { whenQuiet } from '@/platform/app'
import { onPageHide, onPageShow } from '@/platform/pages'
import { dataOf } from '@/qv-base/http/dataOf'
import { rootsOf } from './orgTree'

/** The roots of the estate tree, requested once for each time the page shows, before the picker opens. */
export function useEstateTree() {
  let newest: Promise<OrgNode[]> | undefined

  async function request(isAhead?: boolean) {
    // Nobody waits for it yet, so a failure isn't reported; opening the picker tries again.
    const answer = await getEstateTree(isAhead ? { isShowToast: 'none' } : {})
    return markRaw(rootsOf(dataOf(answer)))
  }

  function loadTree(isAhead?: boolean) {
    if (newest) return newest
    const tree = (newest = request(isAhead))
    tree.catch(() => newest === tree && (newest = undefined))
    return tree
  }

  const fetchAhead = () => whenQuiet().then(() => void loadTree(true))
  void fetchAhead()
  onPageShow(fetchAhead)
  onPageHide(() => (newest = undefined))

  return { loadTree }
}
