import { reactive } from 'vue'
import { useSubmit } from '@/composables/useSubmit'
import { showToast } from '@/platform/dialogs'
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

  const { submit: open } = useSubmit(async ({ cusId = '', visitId }: VisitListItem) => {
    const { opId, estateId } = getCurrentIdsSync()
    const [tree, chosen] = await Promise.all([
      crmApi.getTagTree({ opId, estateId, tagTypes: [1, 2] }).then(dataOf),
      customerCenterApi.getCusTagInfo({ cusId, visitId }).then(dataOf),
    ])
    const selectedIds = flattenTags(chosen).map(tag => tag.tagId)
    Object.assign(popup, { show: true, tags: annotateTagTree(chosen, tree), selectedIds, cusId })
  })

  const { submit: save } = useSubmit(async (groups: CustomerTagGroup[]) => {
    const tags = flattenTags(groups)
    if (isOk((await crmApi.bindTag({ cusId: popup.cusId, tags })).code)) showToast('保存成功')
    else Object.assign(popup, { show: true, selectedIds: tags.map(tag => tag.tagId) })
  })

  return { popup, open, save }
}
