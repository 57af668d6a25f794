import { computed, reactive, ref, shallowRef } from 'vue'
import { isOk } from '@/qv-base/http/http'
import { getCurrentIdsSync } from '@/vorenza/qv-base/utils/gutils'
import { crmApi } from '../../util/api/crm'
import type { CustomerTagGroup } from '../../util/api/records'
import { annotateTagTree, flattenTags } from '../../util/customerTags'

/** Drives `ReviewTags`: `<ReviewTags v-bind="tags.popup" @confirm="…" />`, then `tags.open(card.tagList)`. */
export function useCardTags() {
  const show = ref(false)
  const tree = shallowRef<CustomerTagGroup[]>()
  const chosen = shallowRef<CustomerTagGroup[]>([])

  /** `isWanted` is asked after the tree has loaded: the user may have turned to another card. */
  async function open(groups?: CustomerTagGroup[] | null, isWanted = () => true) {
    if (!tree.value) {
      const { opId, estateId } = getCurrentIdsSync()
      const { code, data } = await crmApi.getTagTree({ opId, estateId, tagTypes: [1, 2] })
      // Confirming a tree that failed to load would wipe the customer's tags.
      if (!isOk(code)) return
      tree.value = data ?? []
    }
    if (!isWanted()) return
    chosen.value = groups ?? []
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
