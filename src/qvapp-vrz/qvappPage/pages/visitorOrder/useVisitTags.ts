import { reactive } from 'vue'
import { useLatest } from '@/composables/useLatest'
import { showToast } from '@/platform/dialogs'
import { reportError } from '@/platform/log'
import { dataOf } from '@/qv-base/http/dataOf'
import { isOk } from '@/qv-base/http/http'
import { crmApi } from '@/qvapp-vrz/util/api/crm'
import { customerCenterApi } from '@/qvapp-vrz/util/api/customerCenter'
import type { CustomerTagGroup } from '@/qvapp-vrz/util/api/records'
import type { VisitListItem } from '@/qvapp-vrz/util/api/visitRecords'
import { annotateTagTree, flattenTags } from '@/qvapp-vrz/util/customerTags'
import { getCurrentIdsSync } from '@/vorenza/qv-base/utils/gutils'

/** The tag popup for the customer of a visit. */
export function useVisitTags() {
  const popup = reactive({
    show: false,
    tags: [] as CustomerTagGroup[],
    selectedIds: [] as string[],
    cusId: '',
  })

  const { begin } = useLatest()
  async function open({ cusId = '', visitId }: VisitListItem) {
    const isLatest = begin()
    try {
      const { opId, estateId } = getCurrentIdsSync()
      const [tree, chosen] = await Promise.all([
        crmApi.getTagTree({ opId, estateId, tagTypes: [1, 2] }).then(dataOf),
        customerCenterApi.getCusTagInfo({ cusId, visitId }).then(dataOf),
      ])
      if (!isLatest()) return
      const selectedIds = flattenTags(chosen).map(tag => tag.tagId)
      Object.assign(popup, { show: true, tags: annotateTagTree(chosen, tree), selectedIds, cusId })
    } catch (error) {
      reportError('customer tags', error)
    }
  }

  async function save(groups: CustomerTagGroup[]) {
    const { code } = await crmApi.bindTag({ cusId: popup.cusId, tags: flattenTags(groups) })
    if (isOk(code)) showToast('保存成功')
    return isOk(code)
  }

  return { popup, open, save }
}
