import type { NotifyCounters } from '@/api/customerApi'
import { authorityOf } from '#backend/records/customerRecords'
import { type Call, defineService, refuse } from '#backend/server/service'
import { changes } from '#backend/world/changes'
import { collaborations } from '#backend/world/collaborations'
import { comments } from '#backend/world/comments'
import { openTodos } from '#backend/world/customers'
import { customerViews } from '#backend/world/customerViews'
import { detailCards, toolbarItems } from '#backend/world/detailCards'
import { predictions } from '#backend/world/profile'
import { requireCustomer } from './customers'

function ownTodo(call: Call) {
  const { world, user, session, params } = call
  for (const customer of world.customers.seenBy(user.id, session.estateId)) {
    const todo = customer.todos.find(({ id }) => id === params.todoId)
    if (todo) return todo
  }
  return refuse('400', '待办不存在或已处理')
}

/** Predictions under way, by customer; each takes some seconds. */
const predicting = new Set<string>()

export default defineService({
  'GET /customer/customer-collaborate/user-authority': call => {
    // linkToken steps in when token is absent; an empty token stays empty and records no entry
    // below.
    const { vorId, linkToken, token = linkToken } = call.query
    const customer = call.world.customers.find(vorId)
    if (customer && token) collaborations.enter(customer, call.user.id, token)
    return { authority: customer ? authorityOf(call, customer) : 'NONE' }
  },
  'POST /customer/customer-collaborate/view-log': ({ body, user, world }) => {
    const customer = world.customers.find(body.vorId)
    // An unknown id is passed over without an error, so logging a view can't fail the page.
    if (customer) customerViews.add({ vorId: customer.vorId, userId: user.id })
  },
  'GET /customer/notify/counters': (call): NotifyCounters => {
    // Each counter is computed afresh on every request. The view number adds up the counts of the
    // entries: two entries with counts 3 and 2 give 5, not 2.
    const customer = requireCustomer(call, call.query.vorId)
    return {
      todo: openTodos(customer).length,
      comment: comments.ofCustomer(customer).length,
      viewNum: customerViews.of(customer.vorId).reduce((sum, { count }) => sum + count, 0),
      updateNum: changes.ofCustomer(customer).filter(change => change.new).length,
      collaborateMember: customer.sharedIds.length,
    }
  },

  'GET /customer/cus-detail-card-cfg/list': ({ query }) => detailCards.ofScene(query.scene),
  'POST /customer/cus-detail-card-cfg/visible': ({ body, world }) => {
    // The second id is tried when the first finds nobody; if both fail, the card is reported as
    // not visible.
    const customer = world.customers.find(body.body?.vorId) ?? world.customers.byOpp(body.body?.thirdCusId)
    return !!customer && detailCards.isSeen(body.cardId, customer)
  },
  'GET /customer/cus-detail-toolbar-cfg/list': ({ session }) => toolbarItems[session.estateId] ?? [],

  'POST /customer/todo/:todoId/finish': call => void (ownTodo(call).status = 1),
  'POST /customer/todo/:todoId/cancel': call => void (ownTodo(call).status = 2),
  'POST /customer/todo/:todoId/ignore': call => void (ownTodo(call).status = 2),

  'POST /customer/predict/category/list/visible': ({ session }) => ({
    list:
      session.estateId === '1103'
        ? []
        : predictions.map(prediction => ({ id: prediction.categoryId, ...prediction })),
  }),
  'GET /customer/predict/running/:vorId': ({ params }) => predicting.has(params.vorId),
  'POST /customer/predict/re-predict/:vorId': call => {
    const customer = requireCustomer(call, call.params.vorId)
    predicting.add(customer.vorId)
    // The request returns at once. Both steps run in one callback, so whoever polls can't see the
    // run ended while the old prediction is still in place.
    setTimeout(() => {
      predicting.delete(customer.vorId)
      // The remainder makes the choice repeatable: with four predictions, customer 10 gets index 2
      // each time.
      customer.predict = predictions[Number(customer.vorId) % predictions.length]
    }, 8000)
  },
})
