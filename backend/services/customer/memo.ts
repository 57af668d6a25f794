/*
 * Reads, saves and finishes the one memo a customer can have. Each handler passes the customer
 * through the same access check, and a save is validated in full before it reaches the store.
 */
import type { Memo } from '../../../src/api/memoApi'
import { type Call, applyEdit, defineService, refuse } from '#backend/server/service'
import { type CustomerMemo, memos } from '#backend/world/memos'
import { requireCustomer } from './customers'

const shown = (memo?: CustomerMemo): Memo | undefined =>
  memo && { ...memo, push: memos.isPushed(memo) ? 1 : 0 }

export default defineService({
  'GET /customer/memo/detail/:vorId': call => shown(memos.of(requireCustomer(call, call.params.vorId))),
  'POST /customer/memo': (call: Call<Memo>) => {
    const { id = '', vorId, ...sent } = call.body
    const customer = requireCustomer(call, vorId)
    // The edit goes into a copy, so a refusal below leaves the stored memo untouched.
    const { memo = '', reminderTime = '' } = applyEdit<Memo>({ ...memos.of(customer) }, sent)
    // The sent id must match the stored one: none for a first memo, the current one for an edit.
    if (id !== (memos.of(customer)?.id ?? '')) refuse('400', id ? '备忘不存在或已删除' : '该客户已有备忘')
    if (memo.length > 1000) refuse('400', '备忘最多1000字')
    if (reminderTime && !/^\d{4}-\d\d-\d\d \d\d:\d\d:\d\d$/.test(reminderTime))
      refuse('400', '提醒时间格式错误')
    return shown(memos.save(customer, memo, reminderTime))
  },
  'GET /customer/memo/done/:id': call => {
    const memo = memos.find(call.params.id) ?? refuse('400', '备忘不存在或已删除')
    memos.finish(requireCustomer(call, memo.vorId), memo)
  },
})
