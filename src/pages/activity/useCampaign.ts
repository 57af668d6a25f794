/** The campaign as one user sees it: progress, prizes, rank, sign-up and claim. */
import { computed, reactive, ref } from 'vue'
import { showToast } from '@/platform/dialogs'
import { reportError } from '@/platform/log'
import { useReread } from '@/composables/useReread'
import { masked } from '@/platform/masked'
import { failureText } from '@/qv-base/http/failure'
import {
  claimPrize,
  getCampaignDetail,
  getCampaignPrizes,
  getCampaignProgress,
  getCampaignQualification,
  getCampaignRank,
  getPrizeCollection,
  signUpForCampaign,
  type CampaignDetail,
  type CampaignPrize,
  type CampaignProgress,
  type CampaignRank,
  type PrizeCollection,
} from '@/qv-base/http/interfaces/campaign'
import { sameId } from '@/utils/ids'
import { plainNumber } from '@/utils/phone'
import {
  campaignPhase,
  deliveryProblem,
  mainStep,
  popParamsOf,
  readConfig,
  type CampaignPopup,
} from './campaign'

const long = 3000
/**
 * Without a duration the choice is left to `showToast`.
 */
const tell = (title: string, duration?: number) => showToast({ title, icon: 'none', duration })

/** Behind a masked loading view; a failure has been shown by the request itself and changes nothing here. */
async function withLoading<T>(work: () => Promise<T>): Promise<T | undefined> {
  try {
    return await masked('', work)
  } catch (thrown) {
    reportError('campaign', thrown)
    // Callers take `undefined` as the sign of a failure, since nothing is thrown to them.
    return undefined
  }
}

/**
 * Popups, button and requests share the refs below. `load` fills them, `button` is derived from
 * them, and `tapMain` and `confirm` change them step by step. Each call creates a state of its
 * own.
 */
export function useCampaign() {
  const detail = ref<Partial<CampaignDetail>>({})
  const rule = ref<string[]>([])
  const detailImg = ref<string[]>([])
  // No status yet, which `mainStep` reads as not taking part.
  const joinDetail = ref<CampaignProgress>({ achieveDays: 0, needAchieveTotalDays: 30, prePrizeId: 0 })
  const prizeDetail = ref<PrizeCollection>({ prizeId: 0 })
  const rankDetail = ref<CampaignRank>()
  /** Message of a request that failed in the last load. */
  const loadError = ref('')
  const priList = ref<CampaignPrize[]>([])
  // A snapshot, taken anew only when the detail is loaded; it does not move on with the clock.
  const phase = ref(campaignPhase({}))

  const centerPop = reactive({ visible: false, popParams: popParamsOf('rule') })
  /** The page has opened the choice of a prize itself. */
  const defPickPop = ref(false)
  function open(type: CampaignPopup, tip = '') {
    // Any popup opened through here counts as not opened by the page, so `loadProgress` has to set
    // the flag after its call, not before.
    defPickPop.value = false
    // New `popParams` each time, so whatever was typed into the previous popup is gone.
    Object.assign(centerPop, { popParams: popParamsOf(type, tip), visible: true })
  }

  async function loadDetail(isRenewal: boolean) {
    const { data } = await getCampaignDetail()
    if (!data) return
    phase.value = campaignPhase(data)
    detail.value = data
    // Emptied first, so that a config which cannot be read leaves no pictures or rules of an
    // earlier load. Both refs hold the same empty array here: replace their values, do not push
    // into them.
    detailImg.value = rule.value = []
    try {
      const { pictures, rules } = readConfig(data.config)
      detailImg.value = pictures
      rule.value = rules
    } catch (thrown) {
      // Loading again would bring the same text.
      return reportError('campaign config', thrown)
    }
    // Not reached when the config is unreadable, as the catch above has returned.
    if (data.status === 0 && !isRenewal) open('end')
  }

  async function isQualified(): Promise<boolean> {
    const { data } = await getCampaignQualification()
    // A refusal is explained here, so callers need not say anything more.
    if (!data?.enable && data?.message) tell(data.message, long)
    return Boolean(data?.enable)
  }

  async function loadPrizes() {
    // Requested only while the list is empty. A failed request leaves it empty, and the next call
    // tries again.
    if (!priList.value.length) priList.value = (await withLoading(getCampaignPrizes))?.data ?? []
    // The prize named at sign-up is preselected, otherwise the first one. This runs on each call,
    // so an earlier tap on another prize is overridden.
    const chosen = priList.value.find(({ id }) => sameId(id, joinDetail.value.prePrizeId)) ?? priList.value[0]
    choosePrize(chosen)
  }
  function choosePrize(chosen?: CampaignPrize) {
    // Copies every prize and marks by id, which clears the previous choice in the same pass.
    // Without an argument no prize with an id is marked.
    priList.value = priList.value.map(prize => ({ ...prize, isSeleted: prize.id === chosen?.id }))
  }
  const chosenPrize = () => priList.value.find(({ isSeleted }) => isSeleted)

  async function loadProgress(isRenewal = false) {
    const { data } = await getCampaignProgress()
    if (!data) return
    joinDetail.value = data
    // Needs `loadDetail` to have run before, because it reads the status and the phase that were
    // set there. A renewal stops here with fresh data and opens nothing.
    if (isRenewal || detail.value.status !== 1 || !phase.value.isDoing) return
    const status = data.status ?? 'notparticipating'
    if (status === 'notparticipating') {
      if (!(await isQualified())) return
      await loadPrizes()
      open('pickPri')
      // Must follow `open`, which resets it.
      defPickPop.value = true
    } else if (status === 'ongoing' && data.prizeCollection) {
      tell('因累计完成天数更新，已自动取消奖品领取，继续加油达成挑战目标吧！', long)
    }
  }

  async function read(isRenewal: boolean) {
    // Functions rather than started promises, so that each request begins only when the one before
    // has ended; the progress depends on the detail.
    const steps = [
      () => loadDetail(isRenewal),
      () => loadProgress(isRenewal),
      async () => (prizeDetail.value = (await getPrizeCollection()).data ?? { prizeId: 0 }),
      async () => (rankDetail.value = (await getCampaignRank()).data),
    ]
    loadError.value = ''
    for (const step of steps) {
      // A failed step does not stop the others. If several fail, `loadError` keeps the text of the
      // last.
      await step().catch(thrown => {
        reportError('campaign', thrown)
        loadError.value = failureText(thrown)
      })
    }
  }
  const load = () => masked('', () => read(false))

  // No popup opens over what the user is doing.
  useReread(() => read(true))

  const button = computed(() =>
    mainStep(detail.value.status, phase.value, joinDetail.value, prizeDetail.value),
  )
  async function tapMain() {
    const { opens } = button.value
    if (!opens) return
    // The claimed prize is shown from `prizeDetail`; the other popups need the list and a
    // preselected prize.
    if (opens !== 'priShow') await loadPrizes()
    open(opens)
  }

  async function signUp() {
    await withLoading(async () => {
      // `confirm` has made sure that a prize is chosen, which the `!` relies on.
      const prePrizeId = Number(chosenPrize()!.id)
      if (!(await isQualified())) return void (centerPop.visible = false)
      // A rejection leaves the whole block through `withLoading`, so the popup stays open and the
      // status is unchanged.
      await signUpForCampaign(prePrizeId)
      centerPop.visible = false
      // Should the progress fail to load, the user has signed up all the same.
      joinDetail.value = { ...joinDetail.value, status: 'ongoing', prePrizeId }
      await loadProgress()
      tell('恭喜您，参与成功！', long)
    })
  }

  async function claim() {
    const { name, address } = centerPop.popParams
    // The length check and the request both use this converted number, not the text as typed.
    const phone = plainNumber(centerPop.popParams.phone)
    const problem = deliveryProblem({ name, phone, address })
    if (problem) return tell(problem.title, problem.duration)
    const prize = chosenPrize()!
    const sent = { name, phone, address, prizeId: prize.id }
    const answer = await withLoading(() => claimPrize(sent))
    // After a failed request the popup stays open with what was typed.
    if (!answer) return
    // An answer without `hasCollect` is a refusal. The tip replaces the address form and shows the
    // server's message, or no text if there is none.
    if (!answer.data?.hasCollect) return void open('tip', answer.data?.message)
    // Built from what was sent, so the button turns to `priShow` without another request.
    prizeDetail.value = { ...sent, prizeName: prize.name, prizeUrl: prize.url }
    centerPop.visible = false
    tell('恭喜您，领取成功！', long)
  }

  /** The popup's main button. */
  function confirm() {
    const { type } = centerPop.popParams
    // The other popups only inform, so their button just closes them. Claiming takes two rounds:
    // `receivePri` leads on to `address`, and confirming that one calls `claim`.
    if (!['pickPri', 'receivePri', 'address'].includes(type)) return void (centerPop.visible = false)
    if (!chosenPrize()) return tell('奖品数据异常，报名失败', long)
    if (type === 'pickPri') return signUp()
    if (type === 'address') return claim()
    open('address')
  }

  // `signUp` and `claim` are left out on purpose of order: they expect the checks that `confirm`
  // makes first.
  return {
    detail,
    rule,
    detailImg,
    joinDetail,
    prizeDetail,
    rankDetail,
    loadError,
    priList,
    phase,
    centerPop,
    defPickPop,
    button,
    open,
    load,
    tapMain,
    choosePrize,
    confirm,
  }
}
