import { computed, reactive, ref, shallowRef } from 'vue'
import { dataOf } from '@/qv-base/http/dataOf'
import { getCurrentIdsSync } from '@/vorenza/qv-base/utils/gutils'
import { crmApi } from '../../util/api/crm'
import type { CustomerTagGroup } from '../../util/api/records'
import { annotateTagTree, flattenTags } from '../../util/customerTags'

type Groups = CustomerTagGroup[] | null | undefined

function fetchTree() {
  const { opId, estateId } = getCurrentIdsSync()
  return crmApi.getTagTree({ opId, estateId, tagTypes: [1, 2] }).then(dataOf)
}

/** Drives `ReviewTags`: `<ReviewTags v-bind="tags.popup" @confirm="…" />`, then `tags.open(groups)`. */
export function useCardTags() {
  const show = ref(false)
  const tree = shallowRef<CustomerTagGroup[]>()
  const chosen = shallowRef<CustomerTagGroup[]>([])

  /** `isWanted` is asked when the tags are there: the user may have turned to another card. */
  async function open(groups: Groups | Promise<Groups>, isWanted = () => true) {
    // Without the tree or the customer's own tags the popup stays closed, as its choice replaces all of them.
    const [all, own] = await Promise.all([tree.value ?? fetchTree(), groups])
    tree.value = all ?? []
    if (!isWanted()) return
    chosen.value = own ?? []
    show.value = true
  }

  const popup = reactive({
    show,
    tags: computed(() => annotateTagTree(chosen.value, tree.value)),
    selectedIds: computed(() => flattenTags(chosen.value).map(tag => tag.tagId)),
    'onUpdate:show': (now: boolean) => (show.value = now),
  })
  return { popup, open }
}
