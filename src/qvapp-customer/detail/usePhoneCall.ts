/*
 * Works out what must be asked before a customer can be phoned, and carries out the answer. The
 * stored record is resolved into what is known of its number, which decides between a plain
 * confirmation, filling in hidden digits and entering the whole number. Confirming stores a number
 * that was not on file in full and then dials, or starts the analysis if the dialog was opened for
 * a prediction. The scene and the context set on opening are shared by these steps, and a
 * different context object tells a waiting step that its dialog has been replaced.
 */
import { reactive, toRef } from 'vue'
import { createPhoneFollowRecord, type CustomerPhone } from '@/api/customerApi'
import { ifStillOpen, useSave } from '@/composables/useSave'
import { showToast } from '@/platform/dialogs'
import { reportError } from '@/platform/log'
import { callPhone } from '@/services/callPhone'
import { phoneOnFile } from '@/services/phoneOnFile'
import {
  areaOf,
  buildDialPhone,
  callingCodeOf,
  checkPhoneByAreaCode,
  isVirtualPhone,
  phoneAreaOptions,
  resolvePhoneWay,
  type PhoneArea,
} from '@/utils/phoneWay'
import { completeCustomerPhone } from './api'
import type { CustomerPhoneInfo, PhoneDialogOptions } from './commands'
import { useDetail } from './context'

export type { CustomerPhoneInfo } from './commands'

const mainland = phoneAreaOptions[0]

/** The stored area, also one that no form offers. Only without one does the number tell. */
function areaOfNumber(phone: string, areaCode: unknown): Omit<PhoneArea, 'label' | 'value' | 'showCode'> {
  // A stored code wins over the digits, so 66123456 stays in 852 when that is on file. If neither
  // the code nor the digits lead to a known area, the mainland is assumed.
  const code = callingCodeOf(areaCode)
  const area = areaOf(code ?? resolvePhoneWay(phone).internationalAreaCode)
  if (area || !code) return area ?? mainland
  // An unlisted area keeps its own code instead of passing for the mainland, which would dial
  // somebody else. With no format known, 5 to 14 digits count as a whole number.
  return { internationalAreaCode: `00${code}`, phoneLength: 11, regex: /^\d{5,14}$/ }
}

/** What is known of a number that may be masked, virtual or missing. */
export function resolveCustomerPhoneInfo(record: CustomerPhone): CustomerPhoneInfo {
  const phone = (record.cusPhone ?? '').trim()
  const area = areaOfNumber(phone, record.internationalAreaCode)
  const { internationalAreaCode, regex: phoneReg, phoneLength } = area
  const info = {
    ...{ phone, internationalAreaCode, phoneReg },
    isFull: false,
    isVirtual: false,
    prefix: '',
    suffix: '',
    missingCount: phoneLength,
    forceFullInput: false,
  }
  // With nothing on file the missing count stays at the full length of the area, 11 on the
  // mainland.
  if (!phone) return { ...info, forceFullInput: true }
  // This comes before the format checks, so a virtual number is never marked as full, which would
  // get it dialled.
  if (isVirtualPhone(phone)) return { ...info, isVirtual: true }
  if (phoneReg.test(phone) || checkPhoneByAreaCode(phone, internationalAreaCode))
    return { ...info, isFull: true, missingCount: 0 }
  // Elsewhere the stars do not tell how many digits they hide.
  if (area !== mainland) return { ...info, forceFullInput: true }
  // A regular mask such as 138***46620 gives 138 and 46620. For 138*****620, whose ending is too
  // short for it, the two looser patterns still find 138 and 620, which leaves 11 − 3 − 3 = 5 to
  // ask for.
  const masked = /^(\d{3})\*+(\d{4,5})$/.exec(phone)
  const prefix = masked?.[1] ?? /^\d{3}/.exec(phone)?.[0] ?? ''
  const suffix = masked?.[2] ?? /\d+$/.exec(phone)?.[0] ?? ''
  // Without stars the two parts can overlap: twelve plain digits that no format accepts give 3 +
  // 12, and the negative rest is cut to 0. Nothing would be left to fill in then, so the whole
  // number is asked for.
  const missingCount = Math.max(0, phoneLength - prefix.length - suffix.length)
  const forceFullInput = !masked && (missingCount === 0 || (!prefix && !suffix))
  return { ...info, prefix, suffix, missingCount, forceFullInput }
}

interface CallContext {
  /** The stored number, and how it is dialled. */
  phone?: string
  /**
   * Both this and phone are set by askBeforeCall for a full number. Without phone, confirming has
   * to store the entered number first.
   */
  dialPhone?: string
  internationalAreaCode?: string
}

/** Calls the customer; a hidden or missing number is completed first, and kept. */
export function usePhoneCall() {
  const detail = useDetail()
  const { commands } = detail
  const dialog = reactive({ visible: false, options: undefined as PhoneDialogOptions | undefined })
  let bindPhoneScene: 'callFollow' | 'superPortrait' = 'callFollow'
  let bindPhoneCallContext: CallContext = {}

  function open(scene: typeof bindPhoneScene, options: PhoneDialogOptions, context: CallContext) {
    bindPhoneScene = scene
    // Its identity matters, not its content: steps that have been waiting compare the object to
    // learn whether the dialog was opened anew.
    bindPhoneCallContext = context
    Object.assign(dialog, { options, visible: true })
  }

  async function getCustomerPhoneInfo() {
    const record = detail.vorData
    if (!record) return undefined
    const { cusPhone, internationalAreaCode, areaCode, phoneAreaCode, international_area_code } = record
    // The record may carry its area under any of four names; the first that is not empty counts.
    const codes = [internationalAreaCode, areaCode, phoneAreaCode, international_area_code]
    return resolveCustomerPhoneInfo({ cusPhone, internationalAreaCode: codes.find(Boolean) })
  }

  /** Ends once the dialog shows the number that is on file now. */
  let renewed: Promise<void> | undefined

  async function handleCallFollow() {
    const info = await getCustomerPhoneInfo()
    if (!info) return
    askBeforeCall(info)
    // The renewal is not awaited, so the dialog shows the page's number at once. It starts after
    // the dialog was opened because it remembers that opening's context; a virtual number leaves
    // nothing open to renew.
    renewed = dialog.visible ? renewPhone(info) : undefined
  }

  /** A colleague may have corrected the number since the page was loaded. */
  async function renewPhone({ phone, internationalAreaCode }: CustomerPhoneInfo) {
    const context = bindPhoneCallContext
    // A call needs no data connection, so it never waits long for one.
    const onFile = await phoneOnFile(detail.vorId, phone, 3000)
    // The answer is dropped if there is none, if the dialog was closed meanwhile, or if another
    // opening has replaced it.
    if (!onFile || !dialog.visible || context !== bindPhoneCallContext) return
    // A record without an area keeps the one already shown, so the gap alone does not look like a
    // correction.
    const area = onFile.internationalAreaCode || internationalAreaCode
    const info = resolveCustomerPhoneInfo({ ...onFile, internationalAreaCode: area })
    // An unchanged number must not reopen the dialog, since the new context would make a waiting
    // confirmation give up.
    if (info.phone !== phone || info.internationalAreaCode !== internationalAreaCode) askBeforeCall(info)
  }

  function askBeforeCall(info: CustomerPhoneInfo) {
    const { phone, phoneReg, prefix, suffix, missingCount, internationalAreaCode } = info
    if (info.isVirtual) {
      // The dialog may be open already when the renewal finds a virtual number, so it has to be
      // closed here.
      dialog.visible = false
      return showToast('虚拟手机号不支持拨打')
    }
    if (info.isFull) {
      // The stored and the dialled form are kept apart: 66123456 in 00852 is dialled as
      // +85266123456 but stays on file without the code.
      const dialPhone = buildDialPhone(phone, internationalAreaCode)
      return open(
        'callFollow',
        { isFull: true, phone: dialPhone },
        { phone, dialPhone, internationalAreaCode },
      )
    }
    // Full input leaves out the known digits, so the user cannot take a fragment for part of the
    // answer.
    const options: PhoneDialogOptions = info.forceFullInput
      ? {
          missingCount,
          phoneReg,
          forceModify: true,
          descText: '请输入完整手机号后拨打：',
          showToggle: false,
          submitMode: 'confirm',
        }
      : { phone, phoneReg, prefix, suffix, missingCount }
    open('callFollow', options, { internationalAreaCode })
  }

  /** Returns whether the server has the number now. */
  async function save(phone: string) {
    const { internationalAreaCode = mainland.internationalAreaCode } = bindPhoneCallContext
    const { error } = await completeCustomerPhone({ vorId: detail.vorId, phone, internationalAreaCode })
    // The refresh runs alongside, so the call does not wait for it, and it is skipped when the
    // page already shows this number.
    if (!error && phone !== detail.vorData?.cusPhone) void commands.refreshCustomerDetail()
    return !error
  }

  async function call(dialPhone: string) {
    if (!(await callPhone(dialPhone))) return
    // The call has been placed by now, so a record that cannot be written is reported and does not
    // make the call fail.
    createPhoneFollowRecord({ vorId: detail.vorId }).catch(error => reportError('phone record', error))
  }

  const visible = toRef(dialog, 'visible')
  const { save: handleBindPhoneConfirm, busy } = useSave(
    async (given: string) => {
      const number = given.trim()
      if (!number) return
      // Taken before the wait, so that a number renewed in the meantime can be noticed afterwards.
      const context = bindPhoneCallContext
      if (bindPhoneScene === 'callFollow') await renewed
      // The dialog shows another number by now.
      if (context !== bindPhoneCallContext) return
      const { phone, dialPhone, internationalAreaCode } = context
      // Nobody has entered the number on file, and storing it again could undo a colleague's correction.
      if (!phone && !(await save(number))) return
      if (bindPhoneScene === 'superPortrait') return ifStillOpen(() => commands.analyzeTask())
      // A prepared form exists for a number that was on file in full; otherwise it is built from
      // what was entered. Nothing is dialled if the dialog was left during the save.
      return ifStillOpen(() => call(dialPhone ?? buildDialPhone(number, internationalAreaCode)))
    },
    { visible },
  )

  // Stores the entered number without calling. Unlike confirming, it saves even when a full number
  // is on file, because here the user has asked for a change.
  const { save: handleBindPhoneModify } = useSave(
    async (given: string) => {
      const phone = given.trim()
      if (!phone || !(await save(phone))) return
      return bindPhoneScene === 'superPortrait' ? ifStillOpen(() => commands.analyzeTask()) : true
    },
    { visible },
  )

  const openSuperPortraitPhoneDialog = (options: PhoneDialogOptions, context: CallContext) =>
    open('superPortrait', options, context)

  return {
    busy,
    dialog,
    handleCallFollow,
    handleBindPhoneConfirm,
    handleBindPhoneModify,
    commands: { getCustomerPhoneInfo, openSuperPortraitPhoneDialog },
  }
}
