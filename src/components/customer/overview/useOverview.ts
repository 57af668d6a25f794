/*
 * Loads the content of one overview tab at a time: the sketch for tab 0, lists of points for the
 * others. A tab that comes back empty asks for its status instead, and status 1 starts a poll that
 * loads the tab again once the status has changed. A sketch generated on request is held beside
 * the loaded content and shown in its place until the next load succeeds. The poll and the shown
 * sketch go by `tabIndex`, while a load goes by the index it is given, so the two have to agree.
 */
import { computed, ref, shallowRef } from 'vue'
import { useTimeoutFn } from '@vueuse/core'
import { focusVorList, pointVorList, type VisitPoints } from '@/api/customerPortraitApi'
import { createByVorId, getCustomerSketch, getCustomerSketchStatus } from '@/api/customerSketchApi'
import { getTwoStageSketch, regenerateCustomerSketch } from '@/api/customerSketchApi'
import { createByCustomerId, getTwoStageResultStatus } from '@/api/focusPointApi'
import { useLoad } from '@/composables/useLoad'
import { usePoll } from '@/composables/usePoll'
import { useCustomerView } from '@/composables/useCustomerView'
import { useSubmit } from '@/composables/useSubmit'
import { showToast } from '@/platform/dialogs'
import { masked } from '@/platform/masked'
import { listOf } from '@/qv-base/http/dataOf'
import { filterFieldList, hasSketchFailed, sketchOf, type SketchField } from './sketch'

const ownRequests = {
  getCustomerSketch,
  getCustomerSketchStatus,
  regenerateCustomerSketch,
  focusVorList,
  pointVorList,
}

export interface OverviewProps {
  vorId: string
  /** The customer's id in the badge service. */
  customerId?: string
  /**
   * With 'panke' the sketch and the status come from the two-stage requests, which `requests`
   * cannot replace; the points still go through `requests`.
   */
  source?: 'customer' | 'panke'
  /**
   * Without any fields the sketch keeps all its marks.
   */
  fieldList?: SketchField[]
  /** For a page that reads through other endpoints. */
  requests?: Partial<typeof ownRequests>
  /** Nothing can be deleted or generated again. */
  readonly?: boolean
}

export const overviewTabs = [
  { value: 0, label: '客户概览', creation: 'createWhileDesApi' },
  { value: 1, label: '关注点', creation: 'createFocusApi' },
  { value: 2, label: '抗性点', creation: 'createResistanceApi' },
] as const

interface TabContent {
  sketch?: string
  points?: VisitPoints
  /** Of a tab without content: 1 being generated, 0 nothing generated. */
  resultStatus?: number
}

/** Loads the content of the chosen tab, and has it generated again. */
export function useOverview(props: OverviewProps) {
  const { may, isShared } = useCustomerView()
  // Without the right to the sketch the first tab is dropped, but the others keep their values:
  // `tabIndex` then starts at 1 and still fits as an index into `overviewTabs`.
  const tabs = overviewTabs.slice(may('sketch') ? 0 : 1)
  const tabIndex = ref<number>(tabs[0].value)
  const requests = () => ({ ...ownRequests, ...props.requests })
  // Undefined means that the loaded sketch counts. An empty string does not fall back to it.
  const regenerated = shallowRef<string>()

  async function getStatus(index: number) {
    if (isShared) return 0
    // The service counts types from 1, so tab 0 asks for type 1.
    const params = { type: index + 1, customerId: props.customerId ?? '', vorId: props.vorId }
    if (props.source === 'panke' && !params.customerId) return 0
    const request = props.source === 'panke' ? getTwoStageResultStatus : requests().getCustomerSketchStatus
    // Undefined data becomes NaN, which like any number other than 1 starts no poll.
    return Number((await request(params)).data)
  }

  async function fetchTab(index: number): Promise<TabContent> {
    const params = { vorId: props.vorId }
    if (index > 0) {
      const { data: points } = await requests()[index === 1 ? 'focusVorList' : 'pointVorList'](params)
      const allPoints = listOf(points?.allPoints)
      return allPoints.length
        ? { points: { ...points, allPoints } }
        : { resultStatus: await getStatus(index) }
    }
    const { error, data } = await (
      props.source === 'panke' ? getTwoStageSketch : requests().getCustomerSketch
    )(params)
    // Passed on as a failed load; otherwise the missing data would pass for an empty sketch and
    // lead to a status request.
    if (error) throw error
    const sketch = sketchOf(data)
    return sketch ? { sketch } : { resultStatus: await getStatus(index) }
  }

  const content = useLoad(fetchTab, {
    onLoaded({ resultStatus }) {
      regenerated.value = undefined
      // The poll is declared further down, which works because this runs only after an answer.
      // Content or any other status ends the polling.
      if (resultStatus === 1) untilGenerated.start()
      else untilGenerated.stop()
    },
  })
  // Without the old status a failed reload shows its retry instead of an endless animation.
  const reload = () => void content.load(tabIndex.value)
  const untilGenerated = usePoll(
    async () => {
      // True while the tab is still being generated. Otherwise the tab is loaded anew, and that
      // load decides whether polling starts again.
      if ((await getStatus(tabIndex.value)) === 1) return true
      reload()
      return false
    },
    3000,
    { onRefused: reload },
  )

  const sketch = computed(() => {
    // Empty on the other tabs. A text that reports a failed analysis is blanked below, too.
    const text = content.data && tabIndex.value === 0 ? (regenerated.value ?? content.data.sketch ?? '') : ''
    return hasSketchFailed(text) ? '' : filterFieldList(text, props.fieldList ?? [])
  })

  const confirmCreated = useTimeoutFn(() => showToast('执行成功'), 1500, { immediate: false })
  const { submit: reCreate, busy: isCreating } = useSubmit(async () => {
    const { creation } = overviewTabs[tabIndex.value]
    const { customerId, vorId } = props
    // Without a customer id only the second request is sent, as `Promise.all` takes the empty
    // value as done. The second one passes the `vorId` under the name `customerId`.
    const create = () =>
      Promise.all([
        customerId && createByCustomerId[creation]({ customerId }),
        createByVorId[creation]({ customerId: vorId }),
      ])
    await masked('', create, { taps: true })
    // Not awaited, so the button is not kept busy by the reload.
    void content.refresh()
    confirmCreated.start()
  })

  const { submit: reCreateWhiteSketchApi } = useSubmit(async () => {
    const regenerate = () => requests().regenerateCustomerSketch({ vorId: props.vorId })
    const { error, data } = await masked('大模型生成中', regenerate, { taps: true })
    if (error) return
    regenerated.value = sketchOf(data)
    // An answer without text leaves an empty string above, which hides the old sketch until this
    // refresh succeeds and `onLoaded` clears it.
    if (!regenerated.value) await content.refresh()
  })

  return { tabs, tabIndex, content, sketch, reCreate, isCreating, reCreateWhiteSketchApi }
}
