/** Reminders of customers. */
import { GET, POST, type HttpRequestOptions } from '@/qv-base/http/http'
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'
import type { CustomerTodo, VorId } from './customerApi'

const prefix = `${servicePrefixes.CUSTOMER}/todo`

/** All of a customer, or those of one kind. */
export const getCustomerTodos = (
  vorId: VorId,
  params: { linkCode?: string } = {},
  options?: Pick<HttpRequestOptions, 'isShowToast' | 'isReject'>,
) => GET<CustomerTodo[]>({ url: `${prefix}/${encodeURIComponent(vorId)}/list`, params, ...options })

const act = (todoId: string, action: 'finish' | 'ignore' | 'cancel') =>
  POST({ url: `${prefix}/${encodeURIComponent(todoId)}/${action}` })
export const finishTodo = ({ todoId }: { todoId: string }) => act(todoId, 'finish')
export const cancelTodo = ({ todoId }: { todoId: string }) => act(todoId, 'cancel')
export const ignoreTodo = ({ todoId }: { todoId: string }) => act(todoId, 'ignore')

const communicationTypes = `${servicePrefixes.CUSTOMER}/customer/detail/communication-types`

/** The finer kinds that a contact of that type can have. */
export const getCommunicationTypeOptions = (params: { type: string | number }) =>
  GET<{ level1TypeCode: string; level1TypeName: string; level2Types: { code: string; name: string }[] }>({
    url: communicationTypes,
    params,
  })

/** `id` of the contact; with it go all parameters of the reminder. */
export const updateTrackLevel2Types = (params: {
  vorId: VorId
  id: string
  type: string | number
  level1Type: string
  level2Types: string[]
  [parameter: string]: unknown
}) => POST({ url: communicationTypes, params, isFormatParams: true })
