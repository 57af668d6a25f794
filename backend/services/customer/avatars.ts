/*
 * Keeps a list of avatar pictures per customer in memory and lets users view, add, switch and
 * delete them. Handlers pass the access check of `requireCustomer`, then work on the stored array
 * that `picturesOf` hands back, so a push or splice on it lasts. The chosen picture sits on the
 * customer itself and is changed through `show`.
 */
import { type Call, defineService, refuse } from '#backend/server/service'
import type { Customer } from '#backend/world/customers'
import { requireCustomer } from './customers'

type Picture = Customer['avatar']
const most = 5

const pictures = new Map<string, Picture[]>()
/** The first customers have some to choose from. */
const samples: Record<string, number> = { '10100001': 3, '10100003': 5 }

function picturesOf(customer: Customer): Picture[] {
  const known = pictures.get(customer.vorId)
  if (known) return known
  const list = Array.from({ length: samples[customer.vorId] ?? 0 }, (_, index) => {
    const id = `${Number(customer.vorId.slice(-4)) + index}`
    return { id: `88${customer.vorId}${index}`, url: `/oss/avatar/${id}.png` }
  })
  // The avatar in use at the first call is put into the list here, so `picturesOf` has to run
  // before `show` replaces it, or the old picture could not be chosen again.
  const all = customer.avatar.id ? [customer.avatar, ...list] : list
  pictures.set(customer.vorId, all)
  return all
}

function show(call: Call, picture: Picture | undefined) {
  const customer = requireCustomer(call, call.body.customerId)
  customer.avatar = picture ?? { id: '', url: '' }
}

const find = (list: Picture[], id: unknown) => list.find(picture => picture.id === String(id))

export default defineService({
  'GET /customer/customer/customer/avatars': call => {
    const customer = requireCustomer(call, call.query.customerId)
    return picturesOf(customer).map(avatar => ({
      avatar,
      selected: avatar.id === customer.avatar.id ? 1 : 0,
    }))
  },
  'POST /customer/customer/customer/update': call => {
    const list = picturesOf(requireCustomer(call, call.body.customerId))
    const file = call.files.find(call.body.avatar) ?? refuse('400', '图片不存在，请重新上传')
    if (file.size > 5 * 1024 * 1024) refuse('400', '上传文件大小不能超过5M')
    // Sending a picture again that is already in the list passes even when the list is full,
    // because it adds nothing.
    if (!find(list, file.id) && list.length >= most) refuse('400', `最多上传${most}张头像`)
    const picture = find(list, file.id) ?? { id: file.id, url: call.files.url(file.id, call.origin) }
    if (!list.includes(picture)) list.push(picture)
    show(call, picture)
  },
  'POST /customer/customer/customer/avatar/switch': call => {
    const list = picturesOf(requireCustomer(call, call.body.customerId))
    show(call, find(list, call.body.avatar) ?? refuse('400', '头像已被删除'))
  },
  'POST /customer/customer/customer/avatar/del': call => {
    const customer = requireCustomer(call, call.body.customerId)
    const list = picturesOf(customer)
    const picture = find(list, call.body.avatar) ?? refuse('400', '头像已被删除')
    list.splice(list.indexOf(picture), 1)
    // Deleting the shown picture moves on to the first one left. The splice has to come first;
    // after the last picture `list[0]` is undefined and `show` sets a blank avatar.
    if (customer.avatar.id === picture.id) show(call, list[0])
  },
})
