import { reactive } from 'vue'
import { useLatest } from '@/composables/useLatest'
import { useSubmit } from '@/composables/useSubmit'
import { ask, showToast } from '@/platform/dialogs'
import { masked } from '@/platform/masked'
import { openPage, pageUrl } from '@/platform/pages'
import { fetchHiddenPhones } from '@/qvapp-vrz/util/api/customerCenter'
import { visitApi } from '@/qvapp-vrz/util/api/visit'
import { scanText } from '@/qvapp-vrz/util/scanText'
import { toTimestampMs } from '@/utils/date'
import { sameId } from '@/utils/ids'
import { getCurrentIdsSync } from '@/vorenza/qv-base/utils/gutils'
import type { VisitMatching } from '../../composables/useVisitMatching'
import { deskPages, formUrl } from '../../util/routes'

interface CustomerConfirmCode {
  reqId: string
  estateId: string
  saleId: string | null
}

function parseCode(text: string): CustomerConfirmCode | undefined {
  try {
    const code = JSON.parse(text)
    return code.reqId && code.estateId && 'saleId' in code ? code : undefined
  } catch {
    return undefined
  }
}

const tell = (title?: string, content?: string) => ask({ title, content, showCancel: false })

/** Leads from a scanned confirmation code to the visit form, or says why not. */
export function useConfirmCode(matching: Pick<VisitMatching, 'showNotice' | 'showPrompt' | 'navigateEdit'>) {
  /** The completion of a masked number; `tel` is the number that waits to be confirmed. */
  const completion = reactive({ visible: false, phone: '', status: 0, tel: '', confirming: false })
  let code: CustomerConfirmCode
  // A check ends with its page.
  const { begin } = useLatest()

  /**
   * Resolves to true when the masked number may be a known customer's and the repeat list takes over, or when
   * the user has left.
   */
  async function checkHiddenPhoneMaybeRepeat(phone: string, estateId: string, repId: string) {
    if (!phone.includes('*')) return false
    const isHere = begin()
    const known = await fetchHiddenPhones({ estateId, phone, repId }).catch(() => undefined)
    if (!isHere()) return true
    if (!known?.data?.length) return false
    const nextUrl = formUrl({ phone, pageType: 'create', registerMode: 'qddk', repId })
    const query = {
      pageSource: 'qddk',
      phone,
      sameHiddenPhoneMatch: true,
      repId,
      nextUrl,
      visitId: '',
      phoneCorrect: 'ALL',
    }
    await matching.navigateEdit(pageUrl(deskPages.hiddenMatching, query), phone)
    return true
  }

  async function followReport(tel?: string) {
    const { reqId: repId, estateId, saleId } = code
    const isHere = begin()
    const check = (await visitApi.getAgentRepRecordV2({ repId, phone: tel, estateId })).data ?? {}
    if (!isHere()) return
    const { ruleJudgment, reportInfo } = check
    const [status, phone] = [Number(check.status), check.phone ?? '']
    const url = formUrl({ phone, saleId, pageType: 'create', registerMode: 'qddk', repId, ruleJudgment })
    if (status === 4 || status === 5) return void Object.assign(completion, { visible: true, phone, status })
    if (status === 3) return (await checkHiddenPhoneMaybeRepeat(phone, estateId, repId)) || openPage(url)
    if (status === 2 && Date.now() > toTimestampMs(reportInfo?.delayTime)) return openPage(url)
    if (status === 2 && check.isCreatedReceive) return matching.showPrompt(url, reportInfo ?? {})
    if (status !== 2 && check.crmData) return matching.showNotice(check.crmData)
    void tell(check.title, check.desc)
  }

  /** A form may open at the end, so nothing else can be started meanwhile. */
  const checkCode = (tel?: string) => masked('加载中', () => followReport(tel))

  async function scanCodeComplete(text: string) {
    const scanned = parseCode(text)
    if (!scanned) return showToast('确客码错误')
    if (!sameId(scanned.estateId, getCurrentIdsSync().estateId))
      return void tell('报备异常', '请检查该客户的项目归属')
    code = scanned
    await checkCode()
  }

  const { submit: run, busy } = useSubmit((step: () => Promise<unknown>) => step())

  return {
    completion,
    busy,
    scanCodeComplete,
    checkHiddenPhoneMaybeRepeat,
    scan: () => run(() => scanText().then(text => (text === undefined ? undefined : scanCodeComplete(text)))),
    /** Checks the code again with the completed number, or with the masked one to complete it later. */
    recheck(tel: string) {
      completion.visible = false
      return run(() => checkCode(tel))
    },
  }
}
