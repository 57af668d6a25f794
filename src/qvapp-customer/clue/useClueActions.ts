import { createPhoneFollowRecord } from '@/api/customerApi'
import { withReread } from '@/composables/useReread'
import { useRowSubmit } from '@/composables/useSubmit'
import { showToast } from '@/platform/dialogs'
import { masked } from '@/platform/masked'
import { isRefusal } from '@/qv-base/http/failure'
import { isOk } from '@/qv-base/http/http'
import { callPhone, checkedDialPhone } from '@/services/callPhone'
import { convertClue, INVALID, setClueStatus, type ClueRecord } from './api'

export type ClueConfirmKind = 'convert' | 'invalid' | 'cancelInvalid'

interface Host {
  /** After every success, and after a refusal: the clue may have been given to a colleague. */
  onChanged(clueId: string): void
  /** Does the user agree? */
  requestConfirm(question: { type: ClueConfirmKind; item: ClueRecord }): Promise<boolean>
  /** Shows the number before it is called; the page hands its answer to the two handlers. */
  callDialog: { open(options: { isFull: true; phone: string }): void }
}

/** What can be done with a clue: call, make a customer of it, set it invalid and back. */
export function useClueActions({ onChanged, requestConfirm, callDialog }: Host) {
  let pending: { clueId: string; phone: string } | undefined

  function handleCall({ id, cluePhone, internationalAreaCode }: ClueRecord) {
    const number = cluePhone?.trim()
    if (!number) return showToast('线索手机号为空')
    const phone = checkedDialPhone(number, internationalAreaCode)
    if (!phone) return
    pending = { clueId: id, phone }
    callDialog.open({ isFull: true, phone })
  }

  /** The next clue can be called while this call is still being recorded, which waits for a network. */
  const handleCallConfirm = () =>
    withReread(async () => {
      const call = pending
      pending = undefined
      if (!call || !(await callPhone(call.phone))) return
      const options = { isShowToast: 'none', isReject: false } as const
      const { code, msg } = await createPhoneFollowRecord({ clueId: call.clueId }, options)
      if (!isOk(code)) showToast(msg || '电话跟进记录创建失败')
      if (isOk(code) || isRefusal({ code })) onChanged(call.clueId)
    })

  const handleCallCancel = () => void (pending = undefined)

  async function change(
    { id }: ClueRecord,
    request: Promise<{ code: unknown; msg: string }>,
    done: string,
    failed: string,
  ) {
    const { code, msg } = await masked('', () => request)
    showToast(isOk(code) ? { title: done, icon: 'success' } : msg || failed)
    if (isOk(code) || isRefusal({ code })) onChanged(id)
  }

  const { submit: handleConvert } = useRowSubmit(async (item: ClueRecord) => {
    if (await requestConfirm({ type: 'convert', item }))
      await change(item, convertClue({ clueId: item.id }), '转化成功', '转化失败')
  }, 'id')

  const { submit: handleInvalid } = useRowSubmit(async (item: ClueRecord) => {
    const isInvalid = item.status === INVALID
    if (!(await requestConfirm({ type: isInvalid ? 'cancelInvalid' : 'invalid', item }))) return
    const request = setClueStatus({ clueId: item.id, status: isInvalid ? 1 : 0 })
    await change(item, request, isInvalid ? '已取消无效' : '已置为无效', '操作失败')
  }, 'id')

  return { handleCall, handleCallCancel, handleCallConfirm, handleConvert, handleInvalid }
}
