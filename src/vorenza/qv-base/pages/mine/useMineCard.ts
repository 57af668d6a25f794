/*
 * Loads the business card with its content figures and visitor count, and separately the share
 * counts of four kinds of material. A card takes two requests in a row, and after each one the
 * answer is used only if no newer load has begun. Each load has its own flag in `failed`, so one
 * can fail while the other shows fresh figures.
 */
import { computed, reactive, ref } from 'vue'
import { useLatest } from '@/composables/useLatest'
import { reportError } from '@/platform/log'
import { type AiCardInfo, cardApi, type MaterialCount } from '../../api/card'
import { getSessionUser } from '../../utils/gutils'
import { getAuthConfig } from '../../utils/storage'

const materialLabels = ['文章', '海报', '微传单', '活动']

/** How many pictures, videos and articles a card holds; other kinds of content are ignored. */
export function countCardContent(attach?: string) {
  // No text means no items. Text that is not valid JSON throws, which `loadCard` catches.
  const items: ({ modeType?: string } | null)[] = attach ? JSON.parse(attach) : []
  const count = (kind: string) => items.filter(item => item?.modeType === kind).length
  return { image: count('image'), video: count('video'), article: count('article') }
}

/** The user's business card and its figures. A failure leaves what is shown as it was. */
export function useMineCard() {
  const card = ref<AiCardInfo | null>()
  const content = ref<ReturnType<typeof countCardContent>>()
  const visitorCount = ref<number>()
  const materialList = ref<MaterialCount[]>([])
  const failed = reactive({ card: false, materials: false })

  const isCardMode = computed(() => {
    const { func, voranePageControl } = getAuthConfig()
    // The controls may be stored as numbers or as texts: `['1']` becomes `[1]` and counts, `['2']`
    // does not, and a missing list means no.
    return !!func?.card_info && !!voranePageControl?.map(Number).includes(1)
  })
  // Types count from 1 in the order of the labels, so 海报 at index 1 takes the entry of type 2. A
  // label without an entry has an undefined count.
  const materials = computed(() =>
    materialLabels.map((label, index) => ({
      label,
      count: materialList.value.find(one => one?.type === index + 1)?.shareCount,
    })),
  )

  const { begin } = useLatest()
  async function loadCard() {
    if (getSessionUser().currentRoleCode === 'other') return
    const isLatest = begin()
    try {
      const { data } = await cardApi.newGetCardInfo()
      if (!isLatest()) return
      failed.card = false
      card.value = data
      content.value = countCardContent(data?.attach)
      // There is nothing to ask for without an id, and the count of the card before must not stay
      // beside this one.
      if (!data?.aiCardId) return void (visitorCount.value = undefined)
      const visitors = await cardApi.newQueryBrowsingCount({ aicardId: data.aiCardId })
      // Checked again, because another load may have begun during the second request.
      if (isLatest()) visitorCount.value = visitors.data?.browsingCount
    } catch (error) {
      reportError('business card', error)
      if (isLatest()) failed.card = true
    }
  }

  async function loadMaterials() {
    const answer = await cardApi.getMaterial().catch(error => reportError('materials', error))
    failed.materials = !answer
    // An empty list leaves the earlier figures in place without counting as a failure.
    if (Array.isArray(answer?.data) && answer.data.length) materialList.value = answer.data
  }

  return { card, content, visitorCount, materials, isCardMode, failed, loadCard, loadMaterials }
}
