/*
 * Lists the material of one kind and keeps the user's choice until it is added to the card. The
 * page query comes first: it gives the role and the number of free places, which the list request
 * and `toggle` depend on. Adding then sends the choice and tells other pages to reload.
 */
import { ref } from 'vue'
import { useSave } from '@/composables/useSave'
import { showToast } from '@/platform/dialogs'
import { onPageLoad, onReachBottom, queryText } from '@/platform/pages'
import type { Id } from '@/qvapp-vrz/util/api/records'
import { cardApi } from '@/vorenza/qv-base/api/card'
import { useVrzList } from '@/vorenza/qv-base/composables/useVrzList'
import { getCurrentIdsSync } from '@/vorenza/qv-base/utils/gutils'
import { announce, roleTypeOf } from './cardPages'

export interface ContentRefItem {
  cmeId?: Id
  title?: string
  imgUrl?: string
  previewUrl?: string
  refCount?: number
}

/**
 * The query carries the number of existing references, of which three are allowed: a count of 1
 * leaves 2.
 */
const references = (countKey: string) => ({ countKey, remaining: (count: number) => 3 - count })

export const refKinds = {
  article: {
    refType: '10',
    request: cardApi.getArticle,
    none: '请选择文章',
    footerFrom: 7,
    ...references('articleNum'),
  },
  sand: {
    refType: '60',
    request: cardApi.getSand,
    none: '请选择微沙盘',
    footerFrom: 3,
    ...references('sandNum'),
  },
  image: {
    refType: '40',
    request: cardApi.getArticle,
    none: '请选择图片',
    footerFrom: 7,
    countKey: 'num',
    // Here the query carries the free places themselves, so nothing is subtracted; without a
    // number it is 9.
    remaining: (free: number) => free || 9,
  },
}

/** The library of one kind of material, and the choice of what to add to the card. */
export function useContentRefs(kind: keyof typeof refKinds) {
  const { refType, request, none, footerFrom, countKey, remaining: remainingOf } = refKinds[kind]
  const roleType = ref(1)
  const remaining = ref(0)
  const chosen = ref<Id[]>([])
  const items = useVrzList<ContentRefItem>(request, { key: 'cmeId', showCompletedIfLimitCount: footerFrom })

  onPageLoad(query => {
    roleType.value = roleTypeOf(queryText(query, 'joinRole'))
    // A count above the limit would turn negative, as 3 − 5 = −2, and is held at 0.
    remaining.value = Math.max(0, remainingOf(Number(queryText(query, countKey)) || 0))
    void items.reset({ opId: getCurrentIdsSync().opId, cmeType: refType, roleType: roleType.value })
  })
  onReachBottom(items.loadMore)

  // Removing an entry works even at the limit, because it is tested first. Ids are compared
  // without conversion, so '1' and 1 are different entries.
  function toggle(id: Id) {
    if (chosen.value.includes(id)) chosen.value = chosen.value.filter(other => other !== id)
    else if (chosen.value.length < remaining.value) chosen.value.push(id)
    else showToast({ title: `最多可以选择${remaining.value}个`, duration: 2000 })
  }

  // With nothing chosen it shows a message and sends no request. A failed request still announces
  // `template`, and the error then goes on to useSave.
  const { save: add, busy } = useSave(async () => {
    if (!chosen.value.length) return showToast({ title: none, duration: 2000 })
    try {
      await cardApi.setArticle({ refType, addCmeId: chosen.value, roleType: roleType.value })
    } finally {
      // After a lost answer the contents may be on the card all the same.
      announce('template')
    }
    // Reached only after a successful save.
    announce('user')
    return true
  })

  return { items, roleType, remaining, chosen, toggle, add, busy }
}
